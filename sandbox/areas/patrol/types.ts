import type { Person, Tower } from '../../province/types'

/** A filed patrol, as the report sent it, with who filed it and for which tower. */
export interface Patrol {
  id: string
  person: Person
  tower: Tower
  /** The kinds of `planType` ("1" periodic … "4" power protection); anything else is a quick patrol */
  kind: string
  planId: string
  taskId: string
  signInTime: string
  distance: number
  lng: string
  lat: string
  address: string
  content: string
  /** `PatrolPhoto` entries */
  photos: { picType?: string; fliePath?: string; typeItem?: string; crateTime?: string }[]
  defectIds: string[]
  dangerIds: string[]
}
