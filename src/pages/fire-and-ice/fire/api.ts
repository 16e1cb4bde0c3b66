/** The requests about mountain fires. */
import { platform } from '@/app/services/backends'
import { day, type Days } from '@/app/services/dates'
import { listOf, type Answer, type Fields } from '@/app/services/http'
import { options } from '@/app/services/lookups'
import type { Photo } from '@/app/services/photos'
import { hasPhotos } from '@/components/findings/findings'
import { findRow, shortPage } from '@/components/loading/paged-list'

type TextField =
  | 'recordid'
  | 'line_name'
  | 'line_id'
  | 'tower_name'
  | 'tower_id'
  | 'levelid'
  | 'direction'
  | 'distance'
  | 'datasource'
  | 'situation'
  | 'recoidtime'
  | 'retort_TIME'
  | 'start_TIME'
  | 'end_TIME'
  | 'fire_TYPE'
  | 'line_TRIP'
  | 'continuity'
  | 'land_TYPE'
  | 'area'
  | 'report_DEPARTMENT'
  | 'go_OUT'
  | 'loss'
  | 'reportor'
  | 'region'
  | 'fire_pic_url'
  | 'proId'

/** A fire alarm, or a fire that somebody has reported */
export interface FireRecord extends Partial<Record<TextField, string>> {
  /** 1 is verified. */
  fire_check_code?: number | string
  /** 0 not dealt with, 1 finished, 2 not finished, 3 found untrue */
  fire_management_code?: number | string
  lat?: number | string
  lon?: number | string
  firePicList?: string[]
  /** Its `recordid`, by the name under which records are told apart */
  id?: string
  /** The page on which it stood, and the days of that list */
  listed?: { pageNo: number; days: Days }
}

/** The label of each `levelid` in the form, in the hub and in the list of alarms */
export const fireLevels = [
  { code: 'Fire_One_Level', form: '火灾一级', brief: '一级', full: '一般/一级/异常' },
  { code: 'Fire_Two_Level', form: '火灾二级', brief: '二级', full: '严重/二级' },
  { code: 'Fire_Three_Level', form: '火灾三级', brief: '三级', full: '危急/三级' },
]
export const levelOf = ({ levelid }: FireRecord) => fireLevels.find(({ code }) => code === levelid)

const fire = 'naturaHazard/fireHazard'
type Row = Record<string, string>

export async function firePage(pageNo: number, days: Days) {
  const [startDate, endDate] = days
  const json = { pageNo, pageSize: 10, startDate, endDate }
  const page = shortPage(await platform.ask<FireRecord[]>(`${fire}/api/queryList`, { json }), 10)
  return { ...page, rows: page.rows.map((row) => ({ ...row, id: row.recordid, listed: { pageNo, days } })) }
}

/** Whether a fire with these photos is listed, which was reported at this time */
export async function isReported(photos: Photo[], time: string) {
  const fire = await findRow(
    (pageNo) => firePage(pageNo, [time.slice(0, 10), day()]),
    ({ fire_pic_url = '' }) => hasPhotos([fire_pic_url], photos),
  )
  return fire !== undefined
}

export async function fireOptions(list: 'fireTypeList' | 'beVerifiedList') {
  const lists = await platform.read<Record<string, Row[]>>(`${fire}/api/getSelectValue`)
  return options(listOf(lists?.[list]), 'name', 'name')
}

const search = async (path: string, query: Fields, labelField: string) =>
  options(
    listOf((await platform.read<{ list?: Row[] }>(`${fire}/api/${path}`, { query }))?.list),
    labelField,
    'OBJ_ID',
  )
export const findLines = (XLMC: string) => search('queryLineList', { XLMC }, 'XLMC')
export const findTowers = (lineId: string, GTBH: string) => search('queryTowerList', { lineId, GTBH }, 'GTBH')

export const saveFire = (json: Fields) => platform.send(`${fire}/saveFire`, { json })
export const updateFire = (json: Fields) => platform.send(`${fire}/updateFire`, { json })
export const saveDisposal = (query: Fields) => platform.send(`${fire}/api/saveProcedure`, { query })

/** This service puts its error message into `data`. */
export const whyRefused = (answer: Answer) => typeof answer.data === 'string' && answer.data
