/**
 * The province as the stand-in services know it: one register of units, people, lines, towers and devices.
 * Every service reads its ids, names and positions from here, so that they agree wherever they appear.
 */

/** A voltage level under the three names that the services use: an opaque code, a display name and the AC/DC text. */
export interface Voltage {
  /** `dydj`, `voltageGrade`, `voltageId` */
  code: string
  /** "500kV", "±800kV" */
  name: string
  /** "交流500kV", "直流800kV": the keys of the map's line styles */
  text: string
}

/** A city company (parent: none), a county company (parent: city) or a team (parent: county). */
export interface Unit {
  id: string
  /** id of the same unit in the production system */
  pmsId: string
  name: string
  /** its place, with which other names begin: "云汉" for a city company, "望岭县" for a county's and its teams */
  place: string
  level: 'city' | 'county' | 'team'
  parentId: string
  lng: number
  lat: number
}

/** Role codes as the patrol services give them in `enname`. */
export type RoleCode =
  'SGSLD' | 'DSGSLD' | 'DSGSSDLD' | 'DSGSSDZZ' | 'ZYBZ' | 'ZYBY' | 'SDBZ' | 'SDBY' | 'QZBZ' | 'QZBY' | ''

export interface Person {
  id: string
  name: string
  loginName: string
  mobile: string
  role: RoleCode
  /** "施工作业人员" marks construction workers */
  roleName: string
  city: Unit | null
  county: Unit | null
  team: Unit | null
}

export interface Tower {
  id: string
  /** `GTBH`, as people say it: "#017" */
  number: string
  lineId: string
  /** position in its line, from 0 */
  index: number
  lng: number
  lat: number
}

export interface Line {
  id: string
  /** "云汉一线" */
  name: string
  /** "500kV云汉一线" */
  fullName: string
  voltage: Voltage
  city: Unit
  county: Unit
  team: Unit
  /** `UNIT`: who runs the line, a city company by its name, "送变电" or "省检" */
  operator: string
  /** the substations at its first and its last tower: "云汉变电站" */
  ends: [string, string]
  /** kilometres */
  length: number
  /** day of commissioning, "YYYY-MM-DD"; empty for the one line still being built ("在建" in its name) */
  since: string
  towers: Tower[]
}

/** An online-monitoring device on a tower. */
export interface Device {
  id: string
  code: string
  /** `equip_type_id`: "010" 微拍, "009" 微气象, … */
  type: string
  /** "500kV云汉一线#017-微拍-1" */
  name: string
  tower: Tower
  line: Line
  online: boolean
}

export interface Province {
  name: string
  voltages: Voltage[]
  cities: Unit[]
  counties: Unit[]
  teams: Unit[]
  people: Person[]
  lines: Line[]
  towers: Tower[]
  devices: Device[]
  /** the province's outline, a closed ring of [lng, lat] */
  outline: [number, number][]
  line(id: string): Line | undefined
  tower(id: string): Tower | undefined
  unit(id: string): Unit | undefined
  person(idOrLoginName: string): Person | undefined
}
