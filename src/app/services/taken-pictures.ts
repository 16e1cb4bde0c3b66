/**
 * The pictures of photos that no service has stored yet. They are kept on the phone from the moment it hands them over,
 * also when the application ends. What is known of a photo beside its picture is in its draft.
 */
import { tellFull } from './local-storage'

/**
 * The camera may take seconds to cover the screen, and may never respond. Whoever has been back from it for a while without a
 * picture has cancelled.
 */
let openedAt = -Infinity
let awaitedUntil = 0
export const awaitPicture = (ms = 60_000) => void (awaitedUntil = performance.now() + ms)
export function openCamera() {
  openedAt = performance.now()
  awaitPicture(10_000)
  return () => {
    openedAt = -Infinity
    awaitPicture(0)
  }
}
document.addEventListener('visibilitychange', () => openedAt > 0 && !document.hidden && awaitPicture(5000))
/** Whether a second tap comes too early */
export const isOpeningCamera = () => performance.now() < openedAt + 2000
/** Whether there may be a picture soon, which belongs to the form */
export const awaitsPicture = () => performance.now() < awaitedUntil

/** Pictures of this run: also those for which the phone has no room */
const taken = new Map<string, File>()

const opened = () =>
  new Promise<IDBDatabase>((resolve, reject) => {
    const request = indexedDB.open('pictures')
    request.onupgradeneeded = () => request.result.createObjectStore('pictures')
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })

async function inStore<T>(act: (store: IDBObjectStore) => IDBRequest<T>) {
  const database = await opened()
  try {
    return await new Promise<T>((resolve, reject) => {
      const change = database.transaction('pictures', 'readwrite')
      const request = act(change.objectStore('pictures'))
      change.oncomplete = () => resolve(request.result)
      change.onerror = change.onabort = () => reject(change.error)
    })
  } finally {
    database.close()
  }
}

export async function keepPicture(id: string, file: File) {
  taken.set(id, file)
  await inStore((store) => store.put(file, id)).catch(tellFull)
}

/** Resolves with undefined if the phone has lost it. */
export async function pictureOf(id: string) {
  const known =
    taken.get(id) ?? (await inStore<File | undefined>((store) => store.get(id)).catch(() => undefined))
  if (known) taken.set(id, known)
  return known
}

export function dropPicture(id: string) {
  taken.delete(id)
  void inStore((store) => store.delete(id)).catch(() => undefined)
}

/** Removes all but these: whatever they belonged to has gone. */
export async function dropOtherPictures(ids: string[]) {
  const keys = await inStore((store) => store.getAllKeys()).catch(() => [])
  for (const key of keys) if (!ids.includes(String(key))) dropPicture(String(key))
}
