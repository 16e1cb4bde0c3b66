import { reactive } from 'vue'
import { store } from './local-storage'

/** The little in-memory state that several areas share. What survives a restart is in `local-storage.ts`. */
export const $store = reactive({
  /** Token of the current login; the main client sends it with every request. */
  token: localStorage.getItem('token') ?? '',
  /** The services don't take the token any more. */
  isTokenRefused: false,
})

/** The only writer of the stored "token", which uploads read. */
export function $_setToken(token: string) {
  $store.token = token
  $store.isTokenRefused = false
  store('token', token)
}
