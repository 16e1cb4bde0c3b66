/** How the alarm services format a device and an alarm, and how they filter by place. */
import { province, type Device, type Line } from '../../province'
import { isFire, kinds, type Alarm } from './state'

export const placeOf = ({ id, code, name, line, tower }: Device) => ({
  equip_id: id,
  equip_code: code,
  equip_name: name,
  maintenance_name: line.city.name,
  line_name: line.fullName,
  tower_name: tower.number,
})

/** An alarm's description; the service highlights the key part with HTML. */
export const contextOf = (alarm: Alarm, marked = (text: string) => `<b style="color:red">${text}</b>`) => {
  const { device, kind, measure } = alarm
  const place = `${device.line.fullName}${device.tower.number}`
  if (kind === 'ice') return `${place}导线等值覆冰厚度${marked(`${measure}mm`)}，请加强观测`
  const metres = isFire(alarm) ? Math.round(measure * 60) : measure
  return `${place}通道内发现${marked(kinds[kind])}，距线路约${metres}米`
}

export const onLine = (line: Line, unit: unknown, voltage: unknown, lineId: unknown) =>
  (!unit || line.city.pmsId === unit) &&
  (!voltage || line.voltage.code === voltage) &&
  (!lineId || line.id === lineId)

/** The voltages of these devices' lines, as options */
export const voltagesAmong = (devices: Device[], unit: unknown) =>
  province.voltages
    .filter(({ code }) => devices.some(({ line }) => onLine(line, unit, code, '')))
    .map(({ name, code }) => ({ name, value: code }))

/** Forms send absolute picture URLs, joined by commas; the platform keeps their keys. */
export const keysIn = (addresses = '') =>
  addresses
    .split(',')
    .map((address) => new URLSearchParams(address.split('?')[1]).get('imagePath') ?? '')
    .filter(Boolean)
