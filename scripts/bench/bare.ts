import { createApp } from 'vue'
import { createRouter, createWebHashHistory, RouterView } from 'vue-router'
import BareLogin from './BareLogin.vue'

/** The smallest possible application with Vue and Vant: what the start of the real one is measured against. */
const router = createRouter({
  history: createWebHashHistory(),
  routes: [{ path: '/', component: BareLogin }],
})

createApp(RouterView).use(router).mount('#app')
