import { createApp } from 'vue'
import App from './App.vue'
import { fetchScreensAhead } from './ahead'
import { routes } from './routes'
import { toast } from './services/feedback'
import { listenToPhone } from './services/phone-events'
import { router } from './services/router'
import { guardTaps } from './services/taps'
import './theme.css'

for (const route of routes) router.addRoute(route)

createApp(App).use(router).mount('#app')
guardTaps()
listenToPhone()
fetchScreensAhead()

// A plain browser stands in for the phone's shell, but not for its native modules.
window.addEventListener('phone-only', () => toast('此功能需要在手机应用中使用'))

// Toasts and dialogs must be there when the network no longer is.
window.addEventListener('load', () =>
  setTimeout(() => import('./services/feedback-kit').catch(() => {}), 1000),
)
