import 'vant/lib/index.css'
import '@/app/theme.css'
import './setup.css'
