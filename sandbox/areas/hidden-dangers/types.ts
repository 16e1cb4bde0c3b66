import type { Device, Person, Tower } from '../../province/types'

/** "1" 上报审核, "2" 管控中, "3" 闭环审核, "4" 已闭环 */
export type DangerStatus = '1' | '2' | '3' | '4'

export interface Danger {
  id: string
  /** First and last tower of each of its segments, pair after pair: see `segmentsOf` */
  towers: Tower[]
  reporter: Person
  reportedAt: string
  status: DangerStatus
  /** "1" 一般, "2" 严重, "3" 危急 */
  grade: string
  bigType: { id: string; name: string }
  smallType: { id: string; name: string }
  explanation: string
  /** Whether it matters for flood control */
  flood: boolean
  /** "1" 巡视发现, "2" 群众举报, "3" 在线监测 */
  source: string
  address: string
  photos: Picture[]
  /** Latest first */
  history: Step[]
  /** The fields of its type's form, once that was filled in */
  investigation?: Record<string, unknown>
  cameras: { id: string; device: Device }[]
  vouchers: Voucher[]
  orders: Order[]
}

export interface Picture {
  id: string
  key: string
  at: string
}

export interface Step {
  kind: string
  person: Person
  at: string
  content: string
  /** Stored picture keys */
  photos: string[]
}

/** What a household is paid for its trees */
export interface Voucher {
  id: string
  number: string
  person: Person
  at: string
  payee: Record<'head_of_household' | 'telephone' | 'id_number' | 'bank_deposit' | 'card_number', string>
  trees: Record<'tree_type' | 'tree_num' | 'unit_price', string>[]
  photos: string[]
}

/** A rectification order: "0" lies with the team, "1" waits for its review, "2" is done */
export interface Order {
  id: string
  number: string
  at: string
  status: '0' | '1' | '2'
  tower: Tower
  teamId: string
  content: string
  photos: string[]
  /** Latest first */
  history: Step[]
}
