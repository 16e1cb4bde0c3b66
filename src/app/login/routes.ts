import type { RouteRecordRaw } from 'vue-router'
import { screen } from '../services/page-life'
import Login from './Login.vue'

/** The routes that the application starts with */
export default [
  { path: '/', redirect: '/login' },
  screen('/login', { name: 'Login', life: 'run', page: async () => ({ default: Login }) }),
] as RouteRecordRaw[]
