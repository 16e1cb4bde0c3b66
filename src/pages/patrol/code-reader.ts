/** Reads QR codes and barcodes from a camera. Loaded by the scanner only: the reader is a WebAssembly program. */
import { prepareZXingModule, purgeZXingModule, readBarcodes } from 'zxing-wasm/reader'
import program from 'zxing-wasm/reader/zxing_reader.wasm?url'
import { Refusal } from '@/app/services/http'

const overrides = { locateFile: () => program }

/** One that could not be fetched is fetched anew the next time. */
const loadReader = () =>
  prepareZXingModule({ overrides, fireImmediately: true }).catch(() => {
    purgeZXingModule()
    throw new Refusal('识别程序加载失败，请检查网络')
  })

/** How long a look takes at least, so that the phone keeps time for everything else */
const pause = 120

/** The camera that looks away from the user; there are phones that name none of theirs. */
async function backCamera(): Promise<MediaTrackConstraints> {
  const devices = await navigator.mediaDevices.enumerateDevices()
  const cameras = devices.filter(({ kind }) => kind === 'videoinput')
  if (!cameras.length) throw new Error('no camera')
  const [first, second = first] = cameras
  const { deviceId } = first.label.includes('back') ? first : second
  return deviceId ? { deviceId: { exact: deviceId } } : { facingMode: 'environment' }
}

/**
 * Shows the camera in the video and looks for codes until the answered function is called, which also switches the
 * camera off. `looked` hears of every look, with the code's text if there was one.
 */
export async function readCodes(video: HTMLVideoElement, looked: (text?: string) => void) {
  await loadReader()
  const stream = await navigator.mediaDevices.getUserMedia({
    video: { ...(await backCamera()), width: { ideal: 1280 }, height: { ideal: 720 } },
  })
  let running = true
  const canvas = document.createElement('canvas')
  const pen = canvas.getContext('2d', { willReadFrequently: true })!

  async function look() {
    if (!running) return
    if (video.videoWidth) {
      canvas.width = video.videoWidth
      canvas.height = video.videoHeight
      pen.drawImage(video, 0, 0)
      const picture = pen.getImageData(0, 0, canvas.width, canvas.height)
      const [code] = await readBarcodes(picture, { maxNumberOfSymbols: 1 })
      if (running) looked(code?.text)
    }
    setTimeout(look, pause)
  }

  video.srcObject = stream
  void look()
  return () => {
    running = false
    for (const track of stream.getTracks()) track.stop()
    video.srcObject = null
  }
}
