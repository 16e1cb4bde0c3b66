/** What the forms share that are filled in at a tower. */
import { onUnmounted } from 'vue'
import { useFindings } from '@/app/services/findings'
import type { Photo } from '@/app/services/photos'
import type { legs, Text } from './api'

export type Tower = Partial<
  Record<'voltageId' | 'voltageName' | 'lineId' | 'lineName' | 'towerId' | 'towerName', Text>
>

/** The defects reported from a form go with it, however it is left. `name` tells it from every other form. */
export function useDefectsFound(name: string) {
  const findings = useFindings(() => name)
  onUnmounted(findings.clear)
  return findings
}

export const placeOf = (tower: Tower) => ({
  voltage: { text: tower.voltageName ?? '', value: tower.voltageId ?? '' },
  line: { text: tower.lineName ?? '', value: tower.lineId ?? '' },
  tower: { text: tower.towerName ?? '', value: tower.towerId ?? '' },
})

/** What every test is sent with, beside its values */
export interface Evidence {
  photos: Photo[]
  summary: string
}

export type Measurement = Record<'weather' | 'seasonCoefficient' | (typeof legs)[number]['measured'], string>

/** A grounding's resistances as they are typed and sent */
export const emptyMeasurement = (): Measurement => ({
  weather: '',
  seasonCoefficient: '',
  leftAffterReala: '',
  leftAffterRealb: '',
  leftAffterRealc: '',
  leftAffterReald: '',
})

/** A point that cannot be measured may stay empty. */
export const gapsInMeasurement = (measured: Measurement, { photos, summary }: Evidence) => [
  !measured.weather && '请输入测量天气',
  !measured.seasonCoefficient && '请填写季节系数',
  !photos.length && '请拍摄处理图片',
  !summary && '请填写检测小结',
]
