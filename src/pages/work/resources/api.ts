/** Emergency resources: the teams, laser guns and de-icing devices, stocks and repair towers. */
import { dashboard, platform } from '@/app/services/backends'
import type { Fields, Text } from '@/app/services/http'
import { options } from '@/app/services/lookups'
import { shortPage } from '@/components/loading/paged-list'
import type { Figure } from '@/components/charts/drawing'
import { listedPage } from '../api'

type List<T> = T[] | null | undefined
type Texts<K extends string> = Partial<Record<K, Text>>

const pageSize = 12

// --- The emergency teams

/** The members of all departments under `ALL`, and of each under its key */
export const findDepartmentNum = () => platform.read<Record<string, Figure>>('linerepair/findDepartmentNum')

type Member = Texts<'area' | 'job' | 'name' | 'phoneNumber' | 'remark'>

export async function memberPage(pageNo: number, { area, name }: { area: string; name: string }) {
  const answer = await platform.ask<Member[]>('linerepair/Page', { query: { pageNo, pageSize, area, name } })
  return listedPage(answer, pageSize)
}

// --- Equipment

type EquipmentKind = '激光炮装置' | '融冰装置'

export interface Equipment {
  /** Laser guns and de-icing devices, year by year */
  deviceFiveYear?: Partial<Record<'year' | 'numJGP' | 'numRB', List<Figure>>> | null
  devicTypeMap?: List<{ yjzb?: Text; num?: Figure }>
  /** Of the requested kind, unit by unit: all, the fixed and the mobile ones */
  yjzbUnitList?: Partial<
    Record<'unit' | 'unitId' | 'totalCount' | 'gdsCount' | 'ydsCount', List<Figure>>
  > | null
}

export const inspectionDevice = (type: EquipmentKind) =>
  dashboard.read<Equipment>('index/secondfloor/inspectionDevice', { query: { type } })

export async function unitsWith(kind: EquipmentKind) {
  const { unit, unitId } = (await inspectionDevice(kind))?.yjzbUnitList ?? {}
  return options(
    (unit ?? []).map((name, index) => ({ name, id: unitId?.[index] })),
    'name',
    'id',
  )
}

export const deicerTypes = async () => options(await platform.rows('yjzb/getDeviceType'), 'type', 'type')
export const parkingSubstations = async () =>
  options(await platform.rows('yjzb/getParkSubstation'), 'tfbdz', 'tfbdz')

export interface LaserGun extends Partial<
  Record<'ssds' | 'model' | 'manufacturer' | 'date' | 'upload_time', string>
> {
  managerMan?: Text
  phone?: Text
  deviceCode?: Text
  lon: string | number
  lat: string | number
}
/** `tfbdz` is the substation where it is parked, `zcbdz` the second one that it serves. */
export type Deicer = Texts<'name' | 'type' | 'tfbdz' | 'zcbdz' | 'buid_date'>

const equipmentPage =
  <T>(path: string) =>
  async (pageNo: number, fields: Fields) =>
    shortPage(
      await platform.ask<T[]>(`index/thirdfloor/${path}`, { multipart: { pageNo, pageSize, ...fields } }),
      pageSize,
    )

export const laserGunPage = equipmentPage<LaserGun>('getLaserGunDeviceList')
export const deicerPage = equipmentPage<Deicer>('getRbDeviceList')

// --- Stocks and repair towers

export const materialDistribution = () =>
  dashboard.read<Record<string, Figure>>('index/secondfloor/materialDistribution')

export interface Warehouses {
  num?: Figure
  /** Yuan */
  money?: Figure
  /** Names, and their counts */
  xAxis?: List<Text>
  yAxis?: List<Figure>
}
export const materialWarehouse = () => dashboard.read<Warehouses>('index/secondfloor/materialWarehouse')

export interface EmergencyTowers {
  towerSum?: Figure
  /** The units, and their towers */
  name?: List<Text>
  sum?: List<Figure>
  /** By voltage */
  dydjMaps?: List<{ name?: Text; list?: List<Figure>; color?: string }>
}
export const getEmergencyTower = () => dashboard.read<EmergencyTowers>('index/secondfloor/getEmergencyTower')

export const warehousesOf = async (cityName: string) =>
  options(
    await platform.rows('index/secondfloor/getcknamebycity', { query: { cityName } }),
    'CK_NAME',
    'CK_NAME',
  )

/** `wlzl` and `wlxl` are the material's class and subclass, `sl` its quantity in `dw`, `je` its value in yuan. */
export type StockLine = Texts<'cityName' | 'ssgs' | 'ck_name' | 'wl_name' | 'wlzl' | 'wlxl' | 'dw'> & {
  sl?: Figure
  je?: Figure
}

export async function stockPage(
  pageNo: number,
  { cityName, ck_name, wlzl, wlxl }: Record<'cityName' | 'ck_name' | 'wlzl' | 'wlxl', string>,
) {
  const query = { pageNo, pageSize, cityName, ck_name, wlzl, wlxl }
  return shortPage(await platform.ask<StockLine[]>('index/secondfloor/getwlckpagelist', { query }), pageSize)
}

/** `YWDW` is the unit and `CFD` where its towers are stored. */
export type RepairTowers = Texts<'YWDW' | 'CFD' | 'REMARK'> & Partial<Record<`VOLTAGE_${number}`, Figure>>

export const getqxtlist = (ywdw: string) =>
  platform.rows<RepairTowers>('index/secondfloor/getqxtlist', { query: { pageNo: 1, pageSize: 9999, ywdw } })
