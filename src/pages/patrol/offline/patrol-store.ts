/** The patrols that the phone has recorded without a connection, each with its photos, and the marks of what was sent. */
import { listOf } from '@/app/services/http'
import { shell, within } from '@/shell'

type Text = string | null | undefined

interface OfflineRecord {
  ins_id: string
  ins_line_id?: Text
  ins_line_name?: Text
  ins_tower_id?: Text
  ins_tower_name?: Text
  /** "1" to "4" as plans have them; anything else is a quick patrol */
  ins_recode_type?: string | number | null
  ins_record_createtime?: Text
  /** The patrol's summary */
  ins_recode_dec?: Text
  /** 1 once the patrol is uploaded */
  ins_status?: string | number | null
  longitude?: string | number | null
  latitude?: string | number | null
  signInAddress?: Text
  /** How many photos are uploaded, how many are not; of a sent patrol, how many there are */
  sussessImg?: string | number | null
  failImg?: string | number | null
  ins_pic_numone?: string | number | null
}

export interface OfflinePhoto {
  pic_id: string
  pic_ins_id: string
  /** The picture itself, as Base64 text */
  pic_url: string
  line_name?: Text
  tower_name?: Text
  signInAddress?: Text
  create_time?: Text
  /** 1 once the photo is uploaded */
  pic_status?: string | number | null
}

export interface OfflinePatrol extends OfflineRecord {
  photos: OfflinePhoto[]
}

export const isSent = (status: string | number | null | undefined) => String(status) === '1'

/** Photos travel as text through the shell: that takes its time. */
const patience = 30_000

const lists = {
  unsent: ['recodeList', 'photoList'],
  sent: ['recodeListDown', 'photoListDown'],
} as const

/** The patrols of some days. None is answered without its photos, so that none is sent without them. */
export async function patrolsOf(
  kind: keyof typeof lists,
  [first, last]: readonly [string, string],
): Promise<OfflinePatrol[]> {
  const [records, photos] = lists[kind]
  const range = [`${first} 00:00:00`, `${last} 23:59:59`] as const
  const found = rowsIn<OfflineRecord>(
    await within(patience, shell.ask('OfflinePlugin', records, 0, ...range)),
  )
  if (!found.length) return []
  const ids = found.map(({ ins_id }) => ins_id)
  const pictures = rowsIn<OfflinePhoto>(
    await within(patience, shell.ask('OfflinePlugin', photos, ids, ...range)),
  )
  return found.map((record) => ({
    ...record,
    photos: pictures.filter(({ pic_ins_id }) => String(pic_ins_id) === String(record.ins_id)),
  }))
}

function rowsIn<T>(text: string): T[] {
  const { data } = JSON.parse(text || '{}') ?? {}
  return listOf<T>(data)
}

/** Marks say whether the phone has confirmed them. */
const confirmed = (mark: Promise<void>) =>
  within(5000, mark).then(
    () => true,
    () => false,
  )

export const markPatrol = ({ ins_id }: OfflinePatrol) =>
  confirmed(shell.ask('OfflinePlugin', 'updataRecodeStatus', '1', ins_id))

export const markPhotos = (photos: OfflinePhoto[]) => {
  const ids = photos.map(({ pic_id }) => pic_id)
  return confirmed(shell.ask('OfflinePlugin', 'updataImgStatus', '1', ids))
}
