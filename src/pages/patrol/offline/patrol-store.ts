/** The patrols that the phone has recorded without a connection, each with its photos, and the marks of what was sent. */
import { day, dayAfter, type Days } from '@/app/services/dates'
import { listOf, type Text } from '@/app/services/http'
import { isPicture } from '@/app/services/photos'
import { shell, withTimeout } from '@/shell'

export interface OfflineRecord {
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

export const missingPhotos = ({ photos }: OfflinePatrol) =>
  photos.filter(({ pic_status }) => !isSent(pic_status))

/** Whether a photo's text is a picture that can be shown */
export async function isValidPhoto({ pic_url }: OfflinePhoto) {
  try {
    return await isPicture(new Blob([Uint8Array.from(atob(pic_url), (letter) => letter.charCodeAt(0))]))
  } catch {
    // Not even Base64
    return false
  }
}

/** No phone has recorded anything earlier. */
export const firstDay = '2022-07-01'

/** The days to look at for a patrol of this time, and for photos that were taken later */
export const weekFrom = (time: string): Days => [day(time), dayAfter(6, time)]

/** Photos pass through the shell as text, which is slow. */
const timeoutMs = 30_000

const shellActions = {
  unsent: ['recodeList', 'photoList'],
  sent: ['recodeListDown', 'photoListDown'],
} as const

const timesOf = ([first, last]: Days) => [`${first} 00:00:00`, `${last} 23:59:59`] as const

const recordsOf = async (kind: keyof typeof shellActions, days: Days) =>
  parseRows<OfflineRecord>(
    await withTimeout(timeoutMs, shell.ask('OfflinePlugin', shellActions[kind][0], 0, ...timesOf(days))),
  )

/** Returns the patrols that are marked as sent, in whichever list the phone has them, without their photos. */
export async function markedIn(days: Days) {
  const found = await Promise.all([recordsOf('unsent', days), recordsOf('sent', days)])
  return found.flat().filter(({ ins_status }) => isSent(ins_status))
}

/** Returns the creation times of the unsent patrols outside a range of days, oldest first. */
export async function unsentOutside([first, last]: Days) {
  const others: Days[] = [
    [firstDay, dayAfter(-1, first)],
    [dayAfter(1, last), day()],
  ]
  const found = await Promise.all(
    others.filter(([from, to]) => from <= to).map((days) => recordsOf('unsent', days)),
  )
  return found
    .flat()
    .filter(({ ins_status }) => !isSent(ins_status))
    .map(({ ins_record_createtime }) => ins_record_createtime ?? '')
    .sort()
}

/** Returns the patrols of a range of days, always with their photos, so that none is sent without them. */
export async function patrolsOf(kind: keyof typeof shellActions, days: Days): Promise<OfflinePatrol[]> {
  const found = await recordsOf(kind, days)
  if (!found.length) return []
  const ids = found.map(({ ins_id }) => ins_id)
  const pictures = parseRows<OfflinePhoto>(
    await withTimeout(timeoutMs, shell.ask('OfflinePlugin', shellActions[kind][1], ids, ...timesOf(days))),
  )
  return found.map((record) => ({
    ...record,
    photos: pictures.filter(({ pic_ins_id }) => String(pic_ins_id) === String(record.ins_id)),
  }))
}

function parseRows<T>(text: string): T[] {
  const { data } = JSON.parse(text || '{}') ?? {}
  return listOf<T>(data)
}

/** Resolves with whether the shell confirmed the status update in time. */
const confirmed = (mark: Promise<void>) =>
  withTimeout(5000, mark).then(
    () => true,
    () => false,
  )

export const markPatrol = ({ ins_id }: OfflinePatrol) =>
  confirmed(shell.ask('OfflinePlugin', 'updataRecodeStatus', '1', ins_id))

export const markPhotos = (photos: OfflinePhoto[]) => {
  const ids = photos.map(({ pic_id }) => pic_id)
  return confirmed(shell.ask('OfflinePlugin', 'updataImgStatus', '1', ids))
}
