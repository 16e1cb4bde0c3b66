import { screen } from '../services/page-life'
import Login from './Login.vue'

/** The routes that the application starts with */
export default [screen('/login', { name: 'Login', life: 'run', page: async () => ({ default: Login }) })]
