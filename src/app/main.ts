/** Start-up: mounts the application with the login's routes, and loads the rest in the background. */
import { createApp } from 'vue'
import App from './App.vue'
import { prefetchScreens } from './prefetch'
import login from './login/routes'
import { toast } from './services/feedback'
import { listenToPhone } from './services/phone-events'
import { router, startWith } from './services/router'
import { guardTaps } from './services/tap-guard'
import './theme.css'

// The login doesn't wait for the table of all other screens.
const addRemainingRoutes = startWith(login, async () => (await import('./routes')).routes)

createApp(App).use(router).mount('#app')
guardTaps()
listenToPhone()
prefetchScreens()

// A plain browser stands in for the phone's shell, but not for its native modules.
window.addEventListener('phone-only', () => toast('此功能需要在手机应用中使用'))

window.addEventListener(
  'phone-full',
  () => toast.fail('手机存储空间不足，新填写的内容和照片在应用关闭后将丢失，请尽快上报'),
  { once: true },
)

// Load the other routes, toasts and dialogs now, so that they also work offline.
window.addEventListener('load', () =>
  setTimeout(() => Promise.allSettled([addRemainingRoutes(), import('./services/feedback-vant')]), 1000),
)
