const halfWorldMetres = 20037508.342789244
const perTileParameter = /^(bbox|width|height|srs|crs|format)=/i
const standard = { service: 'WMS', request: 'GetMap', transparent: 'TRUE' }

/**
 * Returns a function that builds the URL of a map server's tile. Box, size, coordinate system and format in the given
 * URL are replaced by the tile's own; everything else, filters above all, is sent byte for byte.
 */
export function wmsTiles(address: string, parameters: Record<string, string> = {}) {
  const [base, query = ''] = address.split(/\?(.*)/s)
  const pairs = query.split('&').filter((pair) => pair && !perTileParameter.test(pair))
  for (const [name, value] of Object.entries(parameters)) {
    const pair = `${name}=${encodeURIComponent(value)}`
    if (!perTileParameter.test(pair)) pairs.push(pair)
  }
  for (const [name, value] of Object.entries(standard)) {
    if (!pairs.some((pair) => pair.toLowerCase().startsWith(`${name}=`))) pairs.push(`${name}=${value}`)
  }
  const fixed = `${base}?${pairs.join('&')}&SRS=EPSG:3857&FORMAT=image/png&WIDTH=256&HEIGHT=256`

  return (x: number, y: number, z: number) => {
    const size = (2 * halfWorldMetres) / 2 ** z
    const [west, north] = [x * size - halfWorldMetres, halfWorldMetres - y * size]
    return `${fixed}&BBOX=${west},${north - size},${west + size},${north}`
  }
}
