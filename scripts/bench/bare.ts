import { createApp } from 'vue'
import { createRouter, createWebHashHistory, RouterView } from 'vue-router'
import BareLogin from './BareLogin.vue'

/** The least that an application of this framework and kit can be: what the start of the real one is measured against. */
const router = createRouter({
  history: createWebHashHistory(),
  routes: [{ path: '/', component: BareLogin }],
})

createApp(RouterView).use(router).mount('#app')
