import 'vant/lib/index.css'
import '@/app/theme.css'
import './setup.css'
// Loaded ahead, so that the first toast does not wait for a busy machine.
import '@/app/services/feedback-vant'
