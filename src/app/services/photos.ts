/**
 * `UPLOAD`: takes a photo and stores it, finds where the phone is, leaves a track point, starts navigation.
 */
import { ref } from 'vue'
import { GLOBAL } from '@/api/global_variable'
import { shell, tell } from '@/shell'
import { upload, type Answer } from './http'

/** A stored picture: its key, and the storage flag that its address needs beside the key. */
export interface Photo {
  key: string
  isOss: string | number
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

/** How many pictures are on their way */
export const uploads = ref(0)

/**
 * Takes a picture and uploads it, saying when the upload starts. Answers nothing when the user cancels; fails with the
 * message to show.
 */
const photograph =
  (source: 'camera' | 'album', module: string) =>
  async (stamp?: Stamp, uploading?: () => void): Promise<Photo | undefined> => {
    const file = await shell
      .takePicture(source, 20)
      .then((address) => shell.readFile(address))
      .catch(() => undefined)
    if (!file) return
    if (!file.bytes.size) throw new Error('请重新上传')
    uploading?.()
    uploads.value += 1

    const answer = await upload
      .post<Answer<Partial<Photo>> | null>(
        `${GLOBAL.upLoadURL}/kavooss/physicsfilemanager/uploadfiletoserver?connection-from=app`,
        {
          multipart: {
            file: new File([file.bytes], file.name, { type: 'image/jpeg' }),
            module,
            suffixName: file.name.split('.')[1] ?? 'jpg',
            ...(stamp && { addWatermark: 'true', ...stamp }),
          },
          timeout: 10_000,
        },
      )
      .catch(() => undefined)
      .finally(() => (uploads.value -= 1))
    const { key, isOss = '' } = answer?.data ?? {}
    if (!key) throw new Error('图片上传失败，请重新上传')
    return { key, isOss }
  }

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
    tell('VPNPlugins', 'navitionNative', voltage, line, tower, lat, lng),
}
