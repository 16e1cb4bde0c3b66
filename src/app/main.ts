import { createApp } from 'vue'
import App from './App.vue'
import { routes } from './routes'
import { router } from './services/router'
import './theme.css'

for (const route of routes) router.addRoute(route)

createApp(App).use(router).mount('#app')

// Toasts and dialogs must be there when the network no longer is.
window.addEventListener('load', () => setTimeout(() => import('./services/feedback-kit').catch(() => {}), 1000))
