import { reactive } from 'vue'

/** The little state that screens of several areas share, for the length of a run. */
export const $store = reactive({
  /** Token of the current login; the main client sends it with every request. */
  token: localStorage.getItem('token') ?? '',
})

/** The only writer of the stored "token", which uploads read. */
export function $_setToken(token: string) {
  $store.token = token
  localStorage.setItem('token', token)
}
