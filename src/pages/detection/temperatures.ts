/** Validates an infrared record's temperatures before it is sent. */
import type { InfraredReading } from './api'

/** Any number but zero */
export const isTemperature = (text: string) => Number.isFinite(Number(text)) && Number(text) !== 0

const linkerMessage = '连接器温度请输入数字'
const lineMessage = '导线温度请输入数字'

function missingInReading({ detectionSite, linkerTemperature, lineTemperature }: InfraredReading) {
  if (!detectionSite) return '请输入检测部位'
  if (!linkerTemperature) return linkerMessage
  if (!lineTemperature) return lineMessage
  if (!isTemperature(linkerTemperature)) return linkerMessage
  return !isTemperature(lineTemperature) && lineMessage
}

/** Returns the error message of the last invalid reading. */
export const missingInReadings = (readings: InfraredReading[]) =>
  readings.length ? readings.map(missingInReading).filter(Boolean).at(-1) : '请添加检测数据'
