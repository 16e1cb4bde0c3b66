/**
 * The keys that outlive a screen in the web view's store. A value that cannot be read counts as none.
 *
 * | key | written by | removed by |
 * |---|---|---|
 * | token, userInfo, recodeName | login | token: idle logout |
 * | savePwd, username, ip_value | login | its box "记住密码" (the first two) |
 * | userInfo1 | login of the ice observation service | – |
 * | chaoshi | main HTTP client | – |
 * | patrolDrafts | patrol report | patrol report |
 * | detectionDrafts | detection records, excavation report, retest | the same form |
 * | defectIds, hiddenIds | defect and hidden-danger report, for the form that opened them | that form |
 * | location | map home (the phone's position) | – |
 * | offlineUploads | upload of offline patrols | upload of offline patrols |
 * | saltTests | salt-density test, by user | – |
 * | wp_id | micro-camera pictures (the device opened last) | their back arrow |
 * | test1 | line detail | – |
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
  | 'patrolDrafts'
  | 'detectionDrafts'
  | 'defectIds'
  | 'hiddenIds'
  | 'location'
  | 'localVersion'
  | 'offlineUploads'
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

export const store = (key: StoredKey, value: unknown) =>
  localStorage.setItem(key, typeof value === 'string' ? value : JSON.stringify(value))

export const forget = (...keys: StoredKey[]) => keys.forEach((key) => localStorage.removeItem(key))
