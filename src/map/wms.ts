const edge = 20037508.342789244
const ofTheTile = /^(bbox|width|height|srs|crs|format)=/i
const standard = { service: 'WMS', request: 'GetMap', transparent: 'TRUE' }

/**
 * The addresses of a map server's tiles. What the address says about box, size, system and format gives way to the
 * tile's own values; everything else, filters above all, goes out byte for byte.
 */
export function wmsTiles(address: string, parameters: Record<string, string> = {}) {
  const [base, query = ''] = address.split(/\?(.*)/s)
  const pairs = query.split('&').filter((pair) => pair && !ofTheTile.test(pair))
  for (const [name, value] of Object.entries(parameters)) {
    const pair = `${name}=${encodeURIComponent(value)}`
    if (!ofTheTile.test(pair)) pairs.push(pair)
  }
  for (const [name, value] of Object.entries(standard)) {
    if (!pairs.some((pair) => pair.toLowerCase().startsWith(`${name}=`))) pairs.push(`${name}=${value}`)
  }
  const fixed = `${base}?${pairs.join('&')}&SRS=EPSG:3857&FORMAT=image/png&WIDTH=256&HEIGHT=256`

  return (x: number, y: number, z: number) => {
    const size = (2 * edge) / 2 ** z
    const [west, north] = [x * size - edge, edge - y * size]
    return `${fixed}&BBOX=${west},${north - size},${west + size},${north}`
  }
}
