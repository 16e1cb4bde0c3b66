/** What an infrared record's temperatures must be before it is sent. */
import type { InfraredReading } from './api'

/** Any number but zero */
export const isTemperature = (text: string) => Number.isFinite(Number(text)) && Number(text) !== 0

const linker = '连接器温度请输入数字'
const line = '导线温度请输入数字'

function missingInReading({ detectionSite, linkerTemperature, lineTemperature }: InfraredReading) {
  if (!detectionSite) return '请输入检测部位'
  if (!linkerTemperature) return linker
  if (!lineTemperature) return line
  if (!isTemperature(linkerTemperature)) return linker
  return !isTemperature(lineTemperature) && line
}

/** Of several faulty readings the last one is named. */
export const missingInReadings = (readings: InfraredReading[]) =>
  readings.length ? readings.map(missingInReading).filter(Boolean).at(-1) : '请添加检测数据'
