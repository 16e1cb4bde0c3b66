import { screen } from '../services/lives'
import Login from './Login.vue'

/** The routes that the application starts with */
export default [screen('/login', { name: 'Login', life: 'run', page: async () => ({ default: Login }) })]
