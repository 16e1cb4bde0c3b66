/** The maintenance service's projects: their basic data, their items, and the work plans linked to them. */
import { GLOBAL } from '@/api/global_variable'
import { overhaul, system } from '@/app/services/backends'
import type { Days } from '@/app/services/dates'
import type { Fields, Text } from '@/app/services/http'
import { options } from '@/app/services/lookups'
import { countedPage } from '@/components/loading/paged-list'

export type Code = string | number | null

export interface MaintenanceProject {
  id: string
  engineerName?: Text
  /** The operating unit */
  ywdwId?: Code
  ywdwName?: Text
  engineerType?: Code
  engineerTypeName?: Text
  constructUnitId?: Code
  constructUnitName?: Text
  isCrossCode?: Code
  /** The funding unit's name, which may have been typed */
  organization?: Text
  supervisionUnitCode?: Code
  /** The progress as a label, and as one of `EngineerProgressCodes` */
  engineerProgress?: Text
  engineerProgressCode?: Code
  engineerTime?: Text
  engineerContent?: Text
  createBy?: Text
  createTime?: Text
}

export const EngineerProgressCodes = { 未开工: '1', 进行中: '2', 已完成: '3', 未完成: '4' }
export const ProjectDictCodes = { type: '114403', supervisor: '114404', funding: '114405', cross: '114406' }

export interface AppliedFilter {
  unit?: string
  type?: string
  progress?: string
  days?: Days
}

/** A project, and where it stands on the list: no request returns it alone. */
export type ListedProject = MaintenanceProject & { listed: AppliedFilter & { pageNo: number } }

export const pageSize = 20

/** From the first day's start to the last one's end */
export const timesOf = (days?: Days) => (days ? [`${days[0]} 00:00:00`, `${days[1]} 23:59:59`] : ['', ''])

/** A page of one of the two lists of projects; `more` are the keys in which they differ. */
export async function fetchProjectPage<T>(path: string, pageNo: number, filter: AppliedFilter, more: Fields) {
  const { unit: ywdwId = '', type: engineerType = '', progress: engineerProgress = '' } = filter
  const unused = { createBy: '', field: '', sortValue: '' }
  const params = { ywdwId, engineerName: '', engineerType, engineerProgress, ...more, ...unused }
  return countedPage(await overhaul.ask<T[]>(path, { json: { pageNo, pageSize, params } }), pageNo, pageSize)
}

export function projectPage(pageNo: number, filter: AppliedFilter, more?: Fields) {
  const [engineerStartTime, engineerEndTime] = timesOf(filter.days)
  const times = { createStartTime: '', createEndTime: '', engineerStartTime, engineerEndTime }
  return fetchProjectPage<MaintenanceProject>('engineer/list', pageNo, filter, { ...times, ...more })
}

/** The response's `data` is the new project's id. */
export const insertEngineer = (multipart: Fields) =>
  overhaul.send<string>('engineer/insertEngineer', { multipart })

export const updateEngineer = (multipart: Fields) => overhaul.send('engineer/updateEngineer', { multipart })

export const deleteEngineer = (engineerId: string) =>
  overhaul.send('engineer/deleteEngineer', { multipart: { engineerId } })

export async function constructionUnits() {
  const multipart = { companyId: GLOBAL.constructionCompanyId }
  return options(await system.rows('organization/getDepartment', { multipart }), 'name', 'id')
}

// --- Items

type ContentRow = Partial<
  Record<'content' | 'ssxlmc' | 'sbmc' | 'gx_name' | 'operate_type', Text> & Record<'lng' | 'lat', Code>
>

/** What a project builds of one kind of device, by its `sb_type` */
export const listContents = (engineerId: string, sbType: string) =>
  overhaul.rows<ContentRow>('engineer/listContents', { json: { engineerId, sbType, operateType: '新建' } })

export const linesOfUnit = async (pms_office_id: Code = '') =>
  options(await system.rows('organization/getLineList', { query: { pms_office_id } }), 'value', 'key')

export const getSectionTower = async (lineId: string) =>
  options(
    await overhaul.rows('engineer/getSectionTower', { json: { lineId, companyId: '' } }),
    'gtbh',
    'obj_id',
  )

export const getProcedure = async (sb_type: string, operate_type: string) =>
  options(
    await overhaul.rows('engineer/getProcedure', { multipart: { sb_type, operate_type } }),
    'name',
    'id',
  )

export const insertEngineerContent = (json: Fields) =>
  overhaul.send('engineer/insertEngineerContent', { json })

// --- Work plans

type LinkedPlanRow = Partial<Record<'gzph' | 'sgsmc' | 'dydj' | 'fxys' | 'gqmc' | 'gznr' | 'gzdd', Text>>

export const listAssWorkPlan = (engineerId: string) =>
  overhaul.rows<LinkedPlanRow>('engineer/listAssWorkPlan', { multipart: { engineerId } })

export const assWorkPlan = (engineerId: string, planIds: unknown[]) =>
  overhaul.send('engineer/assWorkPlan', { multipart: { engineerId, workPlanId: planIds.join() } })
