/** Repair records: the work that mends a defect, handled by the teams and audited by the leaders. */
import { patrols } from '@/app/services/backends'
import type { Text } from '@/app/services/http'
import type { Photo } from '@/app/services/photos'
import { progressFrom } from '@/components/findings/progress'
import { patrolPage } from '@/components/loading/paged-list'
import { stepsOf, type HistoryFields } from './api'

interface DefectRepairRow {
  id: string
  /** Who does the repair */
  name?: Text
  creationTime?: Text
  defect_explain?: Text
}

export interface DefectRepairDetail {
  id?: string
  /** "0" to be handled, "1" to be audited, "2" done */
  status?: string | number | null
  line_name?: Text
  tower_name?: Text
  defectr_grade_name?: Text
  defectTypeName?: Text
  defectSourcesTypeName?: Text
  discover_time?: Text
  defectStatusName?: Text
  solve_time?: Text
  defect_part_name?: Text
  defect_place_name?: Text
  defect_describe_name?: Text
  defect_explain?: Text
  dealList?: unknown
}

/** The field names of an entry of `dealList` */
export const repairHistoryFields: HistoryFields = {
  team: 'userDeptName',
  person: 'dealUserName',
  time: 'dealTime',
  text: 'dealContent',
  photos: 'fileList',
}

export async function getDefectRepairList(status: string, pageNo: number) {
  const pageSize = 7
  const answer = await patrols.ask<DefectRepairRow[]>('appDefectRepair/getDefectRepairList', {
    form: { pageNo, pageSize, status },
  })
  return patrolPage(answer, pageNo, pageSize)
}

export const getDefectRepairInfo = (repairId: string) =>
  patrols.read<DefectRepairDetail>('appDefectRepair/getDefectRepairInfo', { form: { repairId } })

export const progressOf = (repair: DefectRepairDetail = {}) =>
  progressFrom(
    [repair.defect_part_name, repair.defect_place_name, repair.defect_describe_name],
    repair.line_name,
    repair.tower_name,
    repair.status,
    stepsOf(repair.dealList, '', repairHistoryFields),
  )
export const getProgress = async (repairId: string) => progressOf(await getDefectRepairInfo(repairId))

export const delDefectRepairInfo = (repairId: string) =>
  patrols.send('appDefectRepair/delDefectRepairInfo', { form: { repairId } })

/** "3" is a step on the way, "1" hands the work in; the audit passes it with "2" or sends it back with "0". */
export const addDefectRepairDeal = (repairId: string, dealContent: string, status: string, photos: Photo[]) =>
  patrols.send('appDefectRepair/addDefectRepairDeal', {
    multipart: {
      repairId,
      dealContent,
      status,
      dealFileList: JSON.stringify(
        photos.map(({ key }) => ({ file_type: '1', file_path: key, file_diagaph_path: '' })),
      ),
    },
  })
