import { pictureAddress } from '../icons'
import type { Icon } from '../types'
import { density } from './projection'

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
    const image = new Image()
    image.onload = () => {
      const [width, height] = icon.size.map((side) => Math.ceil(side * density()))
      bitmap.canvas = Object.assign(document.createElement('canvas'), { width, height })
      bitmap.canvas.getContext('2d')!.drawImage(image, 0, 0, width, height)
      this.onLoaded()
    }
    image.src = pictureAddress(icon)
    return bitmap
  }
}
