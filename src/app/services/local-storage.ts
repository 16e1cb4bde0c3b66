/**
 * Typed access to `localStorage`, and the list of its keys. A value that cannot be parsed counts as missing.
 *
 * | key | written by | removed by |
 * |---|---|---|
 * | token | login | sign-out |
 * | userInfo, recodeName | login | – |
 * | savePwd, username | login | unticking "记住密码" |
 * | chaoshi | main HTTP client (time of the last activity) | – |
 * | draft … | each draft under its own id (`drafts.ts`) | its acceptance, or its user |
 * | unansweredActions | buttons of lists and records that got no answer (`tries.ts`) | a later answer |
 * | location | map home (the phone's position) | – |
 * | positions | whoever locates the phone (`positioning.ts`) | – |
 * | localVersion | update check (the installed version's code) | – |
 * | offlineUploads | upload of offline patrols | upload of offline patrols |
 * | saltTests | salt-density test, by user | – |
 * | wp_id | camera pictures (the device opened last) | a micro camera's back arrow |
 * | test1 | line detail and its tower list (the line opened last) | – |
 * | userInfo1 | nothing; the ice observation screens read their user from it | – |
 * | ip_value | nothing; the login passes it on to the shell | – |
 * | spareRoom | this file | whatever needs the room |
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
  | 'unansweredActions'
  | 'location'
  | 'positions'
  | 'localVersion'
  | 'offlineUploads'
  | 'saltTests'
  | 'wp_id'
  | 'spareRoom'
  | 'test1'

export const readText = (key: StoredKey) => localStorage.getItem(key) ?? ''

export function readJson<T>(key: StoredKey): T | null {
  try {
    return JSON.parse(localStorage.getItem(key) ?? 'null')
  } catch {
    return null
  }
}

export const store = (key: StoredKey, value: unknown) =>
  localStorage.setItem(key, typeof value === 'string' ? value : JSON.stringify(value))

export const forget = (...keys: StoredKey[]) => keys.forEach((key) => localStorage.removeItem(key))

/** Stores all of them or, where there is no room, none, and returns whether it did. What they replace makes room. */
export function storeIfRoom(values: Partial<Record<StoredKey, unknown>>) {
  const keys = Object.keys(values) as StoredKey[]
  const before = keys.map((key) => [key, localStorage.getItem(key)] as const)
  forget(...keys)
  try {
    for (const key of keys) store(key, values[key])
    return true
  } catch {
    forget(...keys)
    for (const [key, value] of before) if (value !== null) store(key, value)
    return false
  }
}

/** Keeps some room for what must not fail: a login, and the trace of what is being sent. */
export const keepSpareRoom = () =>
  readText('spareRoom') !== '' || storeIfRoom({ spareRoom: ' '.repeat(20_000) })

/** Returns whether there was any. */
export function takeSpareRoom() {
  const hadRoom = readText('spareRoom') !== ''
  forget('spareRoom')
  return hadRoom
}
