import { mkdirSync, writeFileSync } from 'node:fs'
import { province } from '../sandbox/province'
import { deviceRow, lineFeature, outlineFeature } from '../sandbox/province/features'

/** `npx tsx scripts/province-files.ts` writes the files that ship with the application, from the province. */
const folder = new URL('../public/static/js/', import.meta.url)
const lineFiles = {
  '1100dc': '直流1100kV',
  '1000ac': '交流1000kV',
  '800dc': '直流800kV',
  '500ac': '交流500kV',
  '500dc': '直流500kV',
  '220ac': '交流220kV',
}
const listedTypes = ['001', '002', '004', '009', '010', '014', '020']

/** One record a line, so that diffs stay readable. */
const rows = (records: object[]) => `[\n${records.map((record) => JSON.stringify(record)).join(',\n')}\n]`

function write(name: string, text: string) {
  writeFileSync(new URL(name, folder), `${text}\n`)
  console.log(`${name}: ${Math.ceil(text.length / 1024)} KB`)
}
const writeFeatures = (name: string, features: object[]) =>
  write(name, `{"type":"FeatureCollection","features":${rows(features)}}`)

mkdirSync(folder, { recursive: true })
for (const name of ['pelmur.geojson', 'ovrel.geojson'])
  writeFeatures(name, [outlineFeature(province.name, province.outline)])
for (const [name, voltage] of Object.entries(lineFiles))
  writeFeatures(
    `${name}.json`,
    province.lines.filter((line) => line.voltage.text === voltage).map(lineFeature),
  )
write(
  'devices.json',
  rows(province.devices.filter((device) => listedTypes.includes(device.type)).map(deviceRow)),
)

// Where the map of each company starts: [longitude, latitude, zoom]. Province-level units share one place.
const middle = [110.75, 31.2]
write(
  'map-centres.json',
  JSON.stringify(
    Object.fromEntries([
      ...['省公司', '电科院', '送变电', '省检'].map((unit) => [unit, [...middle, 9]]),
      ...province.cities.map(({ name, lng, lat }, index) => [
        name,
        [Number(lng.toFixed(2)), Number(lat.toFixed(2)), index ? 9 : 11],
      ]),
    ]),
    null,
    1,
  ),
)
