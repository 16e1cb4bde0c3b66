/** Taking and uploading photos. `UPLOAD` also locates the phone, reports track points and starts navigation. */
import { GLOBAL } from '@/api/global_variable'
import { launch, shell, tell, type PictureSource } from '@/shell'
import { Refusal, upload, type Answer } from './http'
import { awaitPicture, isOpeningCamera, openCamera } from './taken-pictures'

/** A stored picture: its key, and the storage flag that its address needs beside the key. */
export interface Photo {
  key: string
  isOss: string | number
  /** Its full URL, if a service has given one */
  url?: string
  /** When it was taken or picked, in milliseconds, if that was on this phone */
  at?: number
  /** The album doesn't tell when and where a picture was taken. */
  source?: 'album'
}

/** When photos were taken or picked, the first one first */
export const timesOf = (photos: Pick<Photo, 'at'>[]) =>
  photos.flatMap(({ at }) => at ?? []).sort((a, b) => a - b)

/** The watermark that the service writes on the picture */
export interface Stamp {
  lineName: string
  location: string
  userName: string
}

export interface Position {
  address: string
  lat: number
  lng: number
  /** When the phone was there, in milliseconds */
  at?: number
}

export type Source = PictureSource

interface Taking {
  /** Called with the picture as soon as the phone has handed it over */
  taken?(picture: File): void
  /** One that was taken before, to be uploaded again */
  again?: File
  /** Its watermark, asked for once the phone has handed it over */
  stamp?(): Stamp | undefined
}

/** Takes a picture and uploads it. Resolves with undefined if the user cancels. */
export type Take<P = Photo> = (source: Source, taking?: Taking) => Promise<P | undefined>

export const notUploaded = '图片上传失败，请重新上传'

async function pictureFrom(source: Source, quality: number) {
  if (isOpeningCamera()) return
  const close = openCamera()
  try {
    // Without an address the user has cancelled.
    const address = await shell.takePicture(source, quality).catch(() => undefined)
    awaitPicture()
    return address && (await readPicture(address))
  } finally {
    close()
  }
}

async function readPicture(address: string) {
  const file = await shell.readFile(address).catch(() => Promise.reject(new Refusal('请重新上传')))
  if (!file.bytes.size) throw new Refusal('请重新上传')
  if (!(await isPicture(file.bytes))) throw new Refusal('图片已损坏或格式不支持，请重新拍摄')
  return new File([file.bytes], file.name, { type: 'image/jpeg' })
}

/** Returns a `Take` that gets a picture from the shell at this quality and uploads it with `store`. */
export const photosTo =
  <P>(store: (file: File, stamp?: Stamp) => Promise<P>, quality = 50): Take<P> =>
  async (source, { taken, again, stamp } = {}) => {
    const file = again ?? (await pictureFrom(source, quality))
    if (!file) return
    if (!again) taken?.(file)
    return store(file, stamp?.())
  }

/** Only takes a picture, for what saves it to a record with the upload itself */
export const pictureOnly = photosTo(() => Promise.resolve(null))

/** Whether a file is a complete picture. Decoding is not enough: a browser also draws a truncated JPEG. */
export async function isPicture(file: Blob) {
  const bytes = new Uint8Array(await file.arrayBuffer())
  if (bytes[0] === 0xff && bytes[1] === 0xd8) {
    // Skip the header segments, which may hold a thumbnail with an end marker of its own.
    let at = 2
    while (bytes[at] === 0xff && bytes[at + 1] !== 0xda)
      at += bytes[at + 1] === 0xff ? 1 : 2 + bytes[at + 2] * 256 + bytes[at + 3]
    while (at < bytes.length && !(bytes[at] === 0xff && bytes[at + 1] === 0xd9)) at++
    if (!(at < bytes.length)) return false
  }
  return createImageBitmap(file).then(
    (picture) => {
      picture.close()
      return true
    },
    () => false,
  )
}

/** Uploads to the system service's own file store, under the name of a module. */
export async function storeFile(file: File, moduleName: string): Promise<Photo> {
  const answer = await upload.post<Answer<{ fileUrl?: string; saveType?: string }> | null>(
    `${GLOBAL.paramURL}/file/uploadsinglefile`,
    { multipart: { file, moduleName } },
  )
  const { fileUrl, saveType = '' } = answer?.data ?? {}
  if (!fileUrl) throw new Refusal()
  return { key: fileUrl, isOss: saveType }
}

/** Takes a photo and uploads it to the object storage, watermarked if a stamp is given. */
const photograph = (source: Source, module: string) => (taking?: Taking) =>
  photosTo(async (file, stamp): Promise<Photo> => {
    const answer = await upload.post<Answer<Partial<Photo>> | null>(
      `${GLOBAL.upLoadURL}/kavooss/physicsfilemanager/uploadfiletoserver?connection-from=app`,
      {
        multipart: {
          file,
          module,
          suffixName: file.name.split('.')[1] ?? 'jpg',
          ...(stamp && { addWatermark: 'true', ...stamp }),
        },
      },
    )
    const { key, isOss = '' } = answer?.data ?? {}
    if (!key) throw new Refusal(notUploaded)
    return { key, isOss }
  }, 20)(source, taking)

/** There is one position poll: a new call replaces the running one, whose promise then never settles. */
let poll: ReturnType<typeof setInterval> | undefined
/** Since when the phone has been locating itself; 0 if it isn't */
let locatingSince = 0
/**
 * Returns whether the phone was asked to locate itself. Asked again it may begin anew, so whoever asks joins the look that
 * is under way. One that lasts a minute is begun anew: the phone may have given up, or slept and be elsewhere by now.
 */
function beginLocating() {
  if (Date.now() - locatingSince < 60_000) return false
  locatingSince = Date.now()
  tell('ShowActivityPlugin', 'dingwei')
  return true
}

export const UPLOAD = {
  takeCamera: photograph('camera', 'app_ydxj'),
  takePhoto: photograph('album', 'app_ydxj'),
  takeCameraForznjx: photograph('camera', 'app_znjx'),
  takePhotoForznjx: photograph('album', 'app_znjx'),

  /** Resolves once the phone knows its position, which may be never. */
  getLocation: () =>
    new Promise<Position>((resolve) => {
      beginLocating()
      clearInterval(poll)
      const timer = setInterval(async () => {
        if (beginLocating()) return
        const found = await shell.ask('ShowActivityPlugin', 'getAddress').catch(() => undefined)
        if (!found || poll !== timer) return
        locatingSince = 0
        clearInterval(poll)
        poll = undefined
        resolve({ address: found.address ?? '', lat: found.lat, lng: found.lon })
      }, 1000)
      poll = timer
    }),

  /** Reports the phone's position as a track point of the signed-in user. Never rejects. */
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
