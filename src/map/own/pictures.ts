import { pictureAddress, pin } from '../icons'
import type { Icon } from '../types'
import { density } from './projection'

const fallback = pin()

/** An icon's bitmap, once it has arrived. */
export interface Bitmap {
  canvas?: HTMLCanvasElement
}

/** The icons of one map, each loaded and rendered once, for the density of the screen. */
export class Pictures {
  private readonly bitmaps = new Map<string, Bitmap>()

  /** `onLoaded` runs whenever a bitmap has arrived. */
  constructor(private readonly onLoaded: () => void) {}

  get(icon: Icon): Bitmap {
    const key = `${icon.size} ${icon.picture}`
    const known = this.bitmaps.get(key)
    if (known) return known
    const bitmap: Bitmap = {}
    this.bitmaps.set(key, bitmap)
    this.load(icon, bitmap)
    return bitmap
  }

  private load(icon: Icon, bitmap: Bitmap) {
    const image = new Image()
    image.onload = () => {
      const [width, height] = icon.size.map((side) => Math.ceil(side * density()))
      bitmap.canvas = Object.assign(document.createElement('canvas'), { width, height })
      bitmap.canvas.getContext('2d')!.drawImage(image, 0, 0, width, height)
      this.onLoaded()
    }
    // A marker without its picture is still a place.
    image.onerror = () =>
      icon.picture !== fallback.picture && this.load({ ...fallback, size: icon.size }, bitmap)
    image.src = pictureAddress(icon)
  }
}
