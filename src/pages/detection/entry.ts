/** Shared by the forms that are filled in at a tower. */
import { useFindings, type Collecting } from '@/components/findings/findings'
import type { Text } from '@/app/services/http'
import type { Photo, Position } from '@/app/services/photos'
import { useOpened } from '@/app/services/visit'
import { useDraft } from '@/components/forms/draft'
import type { DetectionTaskItem, legs } from './api'

export type Tower = Partial<
  Record<'voltageId' | 'voltageName' | 'lineId' | 'lineName' | 'towerId' | 'towerName', Text>
>

/** The draft of a form whose acceptance ends a `task`, with the defects that are reported from it at a tower */
export function useEntry<T extends object>(task: string, blank: T, towerId: string) {
  const draft = useDraft<T & Collecting>({ ...blank, findings: [] }, { task })
  return { draft, findings: useFindings(draft, () => towerId) }
}

export type Findings = ReturnType<typeof useFindings>

/** The entry for the task that the screen was opened with: its evidence, and these `values` */
export function useTaskEntry<T extends object>(values: T) {
  const task = useOpened<DetectionTaskItem>().record ?? { id: '' }
  const blank = { ...values, position: {} as Partial<Position>, evidence: emptyEvidence() }
  return { task, ...useEntry(task.id && `detection ${task.id}`, blank, String(task.startTowerId ?? '')) }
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

export const emptyEvidence = (): Evidence => ({ photos: [], summary: '' })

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
export const missingInMeasurement = (measured: Measurement, { photos, summary }: Evidence) => [
  !measured.weather && '请输入测量天气',
  !measured.seasonCoefficient && '请填写季节系数',
  !photos.length && '请拍摄处理图片',
  !summary && '请填写检测小结',
]
