/** Reads QR codes and barcodes from a camera. Loaded by the scanner only: the reader is a WebAssembly program. */
import { prepareZXingModule, purgeZXingModule, readBarcodes } from 'zxing-wasm/reader'
import wasmUrl from 'zxing-wasm/reader/zxing_reader.wasm?url'
import { Refusal } from '@/app/services/http'
import { whyNotLoaded } from '@/app/services/new-version'

const overrides = { locateFile: () => wasmUrl }

/** A failed download is purged from the library's cache, so that the next call retries. */
const loadReader = () =>
  prepareZXingModule({ overrides, fireImmediately: true }).catch(async () => {
    purgeZXingModule()
    throw new Refusal(`识别程序加载失败，${await whyNotLoaded()}`)
  })

/** The pause between two scans, which leaves the phone time for everything else */
const scanIntervalMs = 120

/** Picks the rear camera. Some phones don't label their cameras. */
async function backCamera(): Promise<MediaTrackConstraints> {
  const devices = await navigator.mediaDevices.enumerateDevices()
  const cameras = devices.filter(({ kind }) => kind === 'videoinput')
  if (!cameras.length) throw new Error('no camera')
  const [first, second = first] = cameras
  const { deviceId } = first.label.includes('back') ? first : second
  return deviceId ? { deviceId: { exact: deviceId } } : { facingMode: 'environment' }
}

/**
 * Shows the camera in the video and scans it for codes. `onScan` is called after every scan, with the code's text if
 * there was one. Returns a function that stops scanning and switches the camera off.
 */
export async function readCodes(video: HTMLVideoElement, onScan: (text?: string) => void) {
  await loadReader()
  const stream = await navigator.mediaDevices.getUserMedia({
    video: { ...(await backCamera()), width: { ideal: 1280 }, height: { ideal: 720 } },
  })
  let running = true
  const canvas = document.createElement('canvas')
  const context = canvas.getContext('2d', { willReadFrequently: true })!

  async function scan() {
    if (!running) return
    if (video.videoWidth) {
      canvas.width = video.videoWidth
      canvas.height = video.videoHeight
      context.drawImage(video, 0, 0)
      const picture = context.getImageData(0, 0, canvas.width, canvas.height)
      const [code] = await readBarcodes(picture, { maxNumberOfSymbols: 1 })
      if (running) onScan(code?.text)
    }
    setTimeout(scan, scanIntervalMs)
  }

  video.srcObject = stream
  void scan()
  return () => {
    running = false
    for (const track of stream.getTracks()) track.stop()
    video.srcObject = null
  }
}
