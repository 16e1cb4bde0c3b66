/**
 * `UPLOAD`: takes a photo and stores it, finds where the phone is, leaves a track point, starts navigation.
 */
import { GLOBAL } from '@/api/global_variable'
import { launch, shell, tell } from '@/shell'
import { Refusal, upload, type Answer } from './http'

/** A stored picture: its key, and the storage flag that its address needs beside the key. */
export interface Photo {
  key: string
  isOss: string | number
  /** Its whole address, where a service has named one */
  url?: string
}

/** What the service writes on the picture */
export interface Stamp {
  lineName: string
  location: string
  userName: string
}

export interface Position {
  address: string
  lat: number
  lng: number
}

export type Source = 'camera' | 'album'

/** Gets a picture and stores it, saying when the upload starts. Answers nothing when the user cancels. */
export type Take<P = Photo> = (source: Source, uploading: () => void) => Promise<P | undefined>

export const notUploaded = '图片上传失败，请重新上传'

/** When the camera was asked. It takes a moment to open, and may also stay silent. */
let opening = 0

/** A way to take photos: from the shell at a quality, then to wherever `store` sends the file. */
export const photosTo =
  <P>(store: (file: File) => Promise<P>, quality = 50): Take<P> =>
  async (source, uploading) => {
    if (Date.now() - opening < 2000) return
    opening = Date.now()
    const file = await shell
      .takePicture(source, quality)
      .finally(() => (opening = 0))
      .then(
        (address) => shell.readFile(address).catch(() => Promise.reject(new Refusal('请重新上传'))),
        // The user has cancelled.
        () => undefined,
      )
    if (!file) return
    uploading()
    if (!file.bytes.size) throw new Refusal('请重新上传')
    if (!(await isPicture(file.bytes))) throw new Refusal('图片已损坏或格式不支持，请重新拍摄')
    return store(new File([file.bytes], file.name, { type: 'image/jpeg' }))
  }

/** Whether a file can be shown, and whole: a browser draws what there is of a JPEG that was cut off. */
export async function isPicture(file: Blob) {
  const bytes = new Uint8Array(await file.arrayBuffer())
  if (bytes[0] === 0xff && bytes[1] === 0xd8) {
    // Past the segments before the picture's own data, which may hold a thumbnail with an end mark of its own
    let at = 2
    while (bytes[at] === 0xff && bytes[at + 1] !== 0xda)
      at += bytes[at + 1] === 0xff ? 1 : 2 + bytes[at + 2] * 256 + bytes[at + 3]
    while (at < bytes.length && !(bytes[at] === 0xff && bytes[at + 1] === 0xd9)) at++
    if (!(at < bytes.length)) return false
  }
  return createImageBitmap(file).then(
    (picture) => (picture.close(), true),
    () => false,
  )
}

/** Into the system service's own store, under the name of a module */
export async function storeFile(file: File, moduleName: string, timeout?: number): Promise<Photo> {
  const answer = await upload.post<Answer<{ fileUrl?: string; saveType?: string }> | null>(
    `${GLOBAL.paramURL}/file/uploadsinglefile`,
    { multipart: { file, moduleName }, timeout },
  )
  const { fileUrl, saveType = '' } = answer?.data ?? {}
  if (!fileUrl) throw new Refusal()
  return { key: fileUrl, isOss: saveType }
}

/** Into the object storage, with a stamp where there is one */
const photograph =
  (source: Source, module: string) =>
  (stamp?: Stamp, uploading = () => {}) =>
    photosTo(async (file): Promise<Photo> => {
      const answer = await upload.post<Answer<Partial<Photo>> | null>(
        `${GLOBAL.upLoadURL}/kavooss/physicsfilemanager/uploadfiletoserver?connection-from=app`,
        {
          multipart: {
            file,
            module,
            suffixName: file.name.split('.')[1] ?? 'jpg',
            ...(stamp && { addWatermark: 'true', ...stamp }),
          },
          timeout: 10_000,
        },
      )
      const { key, isOss = '' } = answer?.data ?? {}
      if (!key) throw new Refusal(notUploaded)
      return { key, isOss }
    }, 20)(source, uploading)

/** The application has one position poll: a new question replaces the running one, whose caller hears nothing. */
let poll: ReturnType<typeof setInterval> | undefined

export const UPLOAD = {
  takeCamera: photograph('camera', 'app_ydxj'),
  takePhoto: photograph('album', 'app_ydxj'),
  takeCameraForznjx: photograph('camera', 'app_znjx'),
  takePhotoForznjx: photograph('album', 'app_znjx'),

  /** Answers once the phone knows where it is, which may be never. */
  getLocation: () =>
    new Promise<Position>((resolve) => {
      tell('ShowActivityPlugin', 'dingwei')
      clearInterval(poll)
      const mine = setInterval(async () => {
        const found = await shell.ask('ShowActivityPlugin', 'getAddress').catch(() => undefined)
        if (!found || poll !== mine) return
        clearInterval(poll)
        poll = undefined
        resolve({ address: found.address ?? '', lat: found.lat, lng: found.lon })
      }, 1000)
      poll = mine
    }),

  /** Leaves the phone's position as a track point of the signed-in user. Nobody waits for it or misses it. */
  async reportLocation() {
    try {
      const { locate } = await import('@/map')
      const { at, address } = await locate()
      await upload.post(`${GLOBAL.ydxjApp}/appTourRoute/addTourRoute`, {
        multipart: { gbLongitude: at[0], gbLatitude: at[1], address },
      })
    } catch {
      // A track may have gaps.
    }
  },

  goToNavi: (voltage: string, line: string, tower: string, lat: number | string, lng: number | string) =>
    launch('VPNPlugins', 'navitionNative', voltage, line, tower, lat, lng),
}
