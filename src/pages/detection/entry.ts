/** Shared by the forms that are filled in at a tower. */
import { onUnmounted } from 'vue'
import { useDraft } from '@/app/services/drafts'
import { useFindings } from '@/app/services/findings'
import type { Text } from '@/app/services/http'
import type { Photo } from '@/app/services/photos'
import { useOpened, useVisit } from '@/app/services/visit'
import type { DetectionTaskItem, legs } from './api'

export type Tower = Partial<
  Record<'voltageId' | 'voltageName' | 'lineId' | 'lineName' | 'towerId' | 'towerName', Text>
>

/**
 * A form's draft and the defects reported from it. Both are stored on the phone until the form is sent or the user goes
 * back out of it, so that they survive a restart. `name` must be unique to the form.
 */
export function useEntry<T extends object>(name: string, blank: T, findingsName = name) {
  const { draft, drop } = useDraft('detectionDrafts', name, blank)
  const findings = useFindings(() => findingsName)
  const visit = useVisit()
  onUnmounted(() => {
    // Another user's login unmounts the screen without ending the form.
    if (!visit.ended) return
    drop()
    findings.clear()
  })
  return { draft, findings }
}

export type Findings = ReturnType<typeof useFindings>

/** The entry for the task that the screen was opened with: its evidence, and these `values` */
export function useTaskEntry<T extends object>(values: T) {
  const task = useOpened<DetectionTaskItem>().record ?? { id: '' }
  return { task, ...useEntry(`detection ${task.id}`, { ...values, evidence: emptyEvidence() }) }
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
