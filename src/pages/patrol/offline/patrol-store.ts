/** The patrols that the phone has recorded without a connection, their photos, and the marks of what was sent. */
import { day, dayAfter, type Days } from '@/app/services/dates'
import { listOf, Refusal, type Text } from '@/app/services/http'
import { inTurn } from '@/app/services/in-turn'
import { isPicture } from '@/app/services/photos'
import { shell, withTimeout } from '@/shell'

export interface OfflinePatrol {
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

export const isSent = (status: string | number | null | undefined) => String(status) === '1'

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

/** The days to look at for a patrol of this time: after midnight, its first photos are from the day before. */
export const weekFrom = (time: string): Days => [dayAfter(-1, time), dayAfter(5, time)]

const shellActions = {
  unsent: ['recodeList', 'photoList'],
  sent: ['recodeListDown', 'photoListDown'],
} as const
type Kind = keyof typeof shellActions

const timesOf = ([first, last]: Days) => [`${first} 00:00:00`, `${last} 23:59:59`] as const

/** Returns the patrols of a range of days. */
export async function patrolsOf(kind: Kind, days: Days) {
  const found = new Map<string, OfflinePatrol>()
  // A shell that knows no pages repeats its rows.
  for (let page = 0, known = -1; found.size > known; page++) {
    known = found.size
    const asked = shell.ask('OfflinePlugin', shellActions[kind][0], page, ...timesOf(days))
    const rows = parseRows<OfflinePatrol>(await withTimeout(30_000, asked))
    for (const row of rows) found.set(row.ins_id, row)
  }
  return [...found.values()]
}

/** Reading photos is slow, and the phone may answer nothing else meanwhile: a time limit begins with its own turn. */
const askInTurn = inTurn()

/** Returns the photos of these patrols of a range of days. They are large: keep them only while they are needed. */
export const photosOf = (kind: Kind, patrols: OfflinePatrol[], days: Days) =>
  askInTurn(async () => {
    const ids = patrols.map(({ ins_id }) => ins_id)
    const asked = shell.ask('OfflinePlugin', shellActions[kind][1], ids, ...timesOf(days))
    return parseRows<OfflinePhoto>(await withTimeout(60_000, asked))
  }).catch(() => Promise.reject(new Refusal('图片读取失败')))

/** Returns the creation times of the unsent patrols outside a range of days, oldest first. */
export async function unsentOutside([first, last]: Days) {
  const others: Days[] = [
    [firstDay, dayAfter(-1, first)],
    [dayAfter(1, last), day()],
  ]
  const found = await Promise.all(
    others.filter(([from, to]) => from <= to).map((days) => patrolsOf('unsent', days)),
  )
  return found
    .flat()
    .filter(({ ins_status }) => !isSent(ins_status))
    .map(({ ins_record_createtime }) => ins_record_createtime ?? '')
    .sort()
}

function parseRows<T>(text: string): T[] {
  const { data } = JSON.parse(text || '{}') ?? {}
  return listOf<T>(data)
}

/** Resolves with whether the shell confirmed the status update in time. */
const confirmed = (mark: () => Promise<void>) =>
  askInTurn(() => withTimeout(60_000, mark())).then(
    () => true,
    () => false,
  )

export const markPatrol = ({ ins_id }: OfflinePatrol) =>
  confirmed(() => shell.ask('OfflinePlugin', 'updataRecodeStatus', '1', ins_id))

export const markPhotos = (photos: OfflinePhoto[]) => {
  const ids = photos.map(({ pic_id }) => pic_id)
  return confirmed(() => shell.ask('OfflinePlugin', 'updataImgStatus', '1', ids))
}
