/**
 * The list and the detail behind the hidden dangers' statistics. The charts' requests are in `defects/statistics.ts`.
 */
import { patrols } from '@/app/services/backends'
import { statisticsPages } from '@/components/findings/statistics'
import type { DangerDetail, Texts } from '../api'

export type DangerStatRow = Texts<
  | 'id'
  | 'companyName'
  | 'lineTowerName'
  | 'towerNo'
  /** The grade */
  | 'dangerRange'
  /** The description */
  | 'recordFinishRemarks'
  | 'recordStartTimeStr'
>

export const hiddenPage = statisticsPages<DangerStatRow>('hiddenPage', 1)

export const getDangerDetailInfo = (dangerId: string) =>
  patrols.read<DangerDetail>('appHiddenDanger/getDangerDetailInfo', {
    app: true,
    query: { id: '' },
    multipart: { dangerId },
  })
