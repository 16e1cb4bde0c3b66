/** The requests behind the figures of the hidden dangers. The figures themselves are counted with the defects'. */
import { patrols } from '@/app/services/backends'
import { statisticsPages } from '@/components/findings/statistics'
import type { DangerDetail, Texts } from '../api'

export type DangerStatRow = Texts<
  | ('id' | 'companyName' | 'lineTowerName' | 'towerNo')
  /** Grade, description and time of the record */
  | ('dangerRange' | 'recordFinishRemarks' | 'recordStartTimeStr')
>

export const hiddenPage = statisticsPages<DangerStatRow>('hiddenPage', 1)

export const getDangerDetailInfo = (dangerId: string) =>
  patrols.read<DangerDetail>('appHiddenDanger/getDangerDetailInfo', {
    app: true,
    query: { id: '' },
    multipart: { dangerId },
  })
