/** Marker and cluster icons, for both map implementations. */
import type { AreaStyle, Icon } from './types'

export const pictureAddress = ({ picture }: Icon) => `data:image/svg+xml,${encodeURIComponent(picture)}`

/** Where the picture's top left corner lies, seen from the marked position. */
export const pictureOffset = ({ size: [width, height], offset }: Icon) => offset ?? [-width / 2, -height]

/**
 * A pin whose tip stands on the position, or, in a square, a disc. The drawing inside, if any, is the text of a square
 * SVG icon, as `~icons/…?raw` gives it.
 */
export function pin(colour = '#1560cf', drawing = '', [width, height]: Icon['size'] = [23, 33]): Icon {
  const [middle, r] = [width / 2, width / 2 - 1]
  const tip = height - 1
  const bend = middle + r * 0.9
  const shape =
    height > width
      ? `M${middle} ${tip}C${middle - r * 0.2} ${tip - r * 0.8} 1 ${bend} 1 ${middle}A${r} ${r} 0 0 1 ${width - 1} ${middle}` +
        `C${width - 1} ${bend} ${middle + r * 0.2} ${tip - r * 0.8} ${middle} ${tip}Z`
      : `M1 ${middle}a${r} ${r} 0 1 1 ${2 * r} 0a${r} ${r} 0 1 1 ${-2 * r} 0Z`
  const side = width * 0.58
  const inside = drawing
    ? `<g color="#fff" font-size="${side}" transform="translate(${middle - side / 2} ${middle - side / 2})">${drawing}</g>`
    : `<circle cx="${middle}" cy="${middle}" r="${r * 0.38}" fill="#fff"/>`
  return {
    picture:
      `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">` +
      `<path d="${shape}" fill="${colour}" stroke="#fff" stroke-width="1.4"/>${inside}</svg>`,
    size: [width, height],
  }
}

const bubble = (size: number, colour: string, offset: Icon['offset']): Icon => ({
  picture:
    `<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}" viewBox="0 0 32 32">` +
    `<circle cx="16" cy="16" r="15.5" fill="${colour}" fill-opacity=".35"/>` +
    `<circle cx="16" cy="16" r="11.5" fill="${colour}" stroke="#fff" stroke-width="1.5"/></svg>`,
  size: [size, size],
  offset,
})

/** Pictures of a cluster of up to 10, up to 100 and more markers; the count stands in the middle in black. */
const clusterIcons = [
  bubble(32, '#ffc53d', [-16, -30]),
  bubble(32, '#ffc53d', [-16, -30]),
  bubble(48, '#ff7a6b', [-24, -45]),
]

export function clusterIcon(count: number) {
  if (count <= 10) return clusterIcons[0]
  return count <= 100 ? clusterIcons[1] : clusterIcons[2]
}

/** The accuracy circle around the phone's position. */
export const accuracyStyle: AreaStyle = {
  strokeColor: '#0093FF',
  strokeOpacity: 0.5,
  strokeWeight: 1,
  fillColor: '#02B0FF',
  fillOpacity: 0.25,
}
