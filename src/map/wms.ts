/**
 * Builds WMS GetMap addresses for square tiles in Web Mercator; the part that tiles share is
 * joined once, before any tile is asked for.
 */
const halfWorldMetres = 20037508.342789244

/** Returns a function that builds the URL of a map server's tile. */
export function wmsTiles(address: string, parameters: Record<string, string> = {}) {
  const pairs = Object.entries(parameters).map(([name, value]) => `${name}=${encodeURIComponent(value)}`)
  const picture = 'FORMAT=image/png&transparent=TRUE&SRS=EPSG:3857&WIDTH=256&HEIGHT=256'
  const tile = `${address}${pairs.join('&')}&service=WMS&request=GetMap&${picture}`

  return (x: number, y: number, z: number) => {
    const size = (2 * halfWorldMetres) / 2 ** z
    // Rows count downwards from the north edge, so `y` is subtracted.
    const [west, north] = [x * size - halfWorldMetres, halfWorldMetres - y * size]
    return `${tile}&BBOX=${west},${north - size},${west + size},${north}`
  }
}
