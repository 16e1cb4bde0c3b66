import { everyScreen } from '@/testing/every-screen'
import routes from './routes'

everyScreen(routes)
