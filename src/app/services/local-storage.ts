/**
 * Typed access to `localStorage`, and the list of its keys. A value that cannot be parsed counts as missing.
 *
 * | key | written by | removed by |
 * |---|---|---|
 * | token | login | sign-out |
 * | userInfo, recodeName | login | another user's login to the UAV application |
 * | savePwd, username | login | unticking "记住密码" |
 * | chaoshi | main HTTP client (time of the last activity) | – |
 * | draft … | each draft under its own id (`drafts.ts`) | its acceptance, or its user |
 * | location | map home (the phone's position) | – |
 * | localVersion | update check (the installed version's code) | – |
 * | saltTests | salt-density test, by user | – |
 * | wp_id | camera pictures (the device opened last) | a micro camera's back arrow |
 * | test1 | line detail and its tower list (the line opened last) | – |
 * | userInfo1 | nothing; the ice observation screens read their user from it | – |
 * | ip_value | nothing; the login passes it on to the shell | – |
 */
export type StoredKey =
  | 'token'
  | 'userInfo'
  | 'userInfo1'
  | 'recodeName'
  | 'savePwd'
  | 'username'
  | 'ip_value'
  | 'chaoshi'
  | 'location'
  | 'localVersion'
  | 'saltTests'
  | 'wp_id'
  | 'test1'

export const readText = (key: StoredKey) => localStorage.getItem(key) ?? ''

export function readJson<T>(key: StoredKey): T | null {
  try {
    return JSON.parse(localStorage.getItem(key) ?? 'null')
  } catch {
    return null
  }
}

/** The phone keeps nothing more: what is new is gone when the application ends. `main.ts` says so, once. */
export const tellFull = () => void window.dispatchEvent(new Event('phone-full'))

/** Keeps a text on the phone, and returns whether it could. */
export function keepText(key: string, text: string) {
  try {
    localStorage.setItem(key, text)
    return true
  } catch {
    tellFull()
    return false
  }
}

export const store = (key: StoredKey, value: unknown) =>
  keepText(key, typeof value === 'string' ? value : JSON.stringify(value))

export const forget = (...keys: StoredKey[]) => keys.forEach((key) => localStorage.removeItem(key))
