/**
 * Uploads patrols that were recorded without a connection. A patrol and its photos travel apart: the patrol is marked
 * on the phone as soon as it is accepted, its photos once they have been added to it, all or none.
 *
 * An upload goes on when its screen is left. Until it is complete, what has arrived is noted on the phone, so that
 * going on after a failure, or in a later run, sends only what is missing, and so that the screen can say what is.
 */
import { reactive, ref } from 'vue'
import { toast } from '@/app/services/feedback'
import { isAccepted, Refusal, messageOf } from '@/app/services/http'
import { readJson, readText, store } from '@/app/services/local-storage'
import { saveOffLineRecordFile, saveOffRecord, uploadPhoto } from './api'
import {
  isWhole,
  markPatrol,
  markPhotos,
  missingPhotos,
  type OfflinePatrol,
  type OfflinePhoto,
} from './patrol-store'

// --- What is noted

interface Notes {
  title: string
  /** The service has the patrol, and the phone has not marked it yet. */
  accepted?: boolean
  /** By photo: its key once it is stored, `true` once it has been added to its patrol */
  photos?: Record<string, string | true>
  /** What is left to do, in words */
  patrolDue?: string
  photosDue?: string
}

const changes = ref(0)
function allNotes() {
  void changes.value
  return readJson<Record<string, Notes>>('offlineUploads') ?? {}
}
const notesOn = ({ ins_id }: OfflinePatrol): Partial<Notes> => allNotes()[ins_id] ?? {}

function note(patrol: OfflinePatrol, news: Partial<Notes>) {
  const { ins_id, ins_line_name, ins_tower_name, ins_record_createtime } = patrol
  const title = [ins_line_name, ins_tower_name, ins_record_createtime].join(' ')
  const notes = { ...notesOn(patrol), ...news, title }
  store('offlineUploads', { ...allNotes(), [ins_id]: notes.patrolDue || notes.photosDue ? notes : undefined })
  changes.value += 1
}

/** How far each running upload has come, in words */
const underWay = reactive(new Map<string, string>())
export const isUnderWay = ({ ins_id }: OfflinePatrol) => underWay.has(String(ins_id))

/** The uploads that are running, or have ended with something left to do */
export const unfinished = () =>
  Object.entries(allNotes()).map(([id, { title, patrolDue, photosDue }]) => ({
    id,
    title,
    running: underWay.has(id),
    words: underWay.get(id) ?? [patrolDue, photosDue].filter(Boolean).join('；'),
  }))

/** Counts what the phone has marked: its lists have changed then. */
export const marks = ref(0)

// --- The uploads

/** "记录上传": the patrol, and beside it its missing photos */
export const uploadPatrol = (patrol: OfflinePatrol) =>
  once(patrol, () => Promise.all([sendPatrol(patrol), sendPhotos(patrol, missingPhotos(patrol))]))

/** "继续上传": the missing photos; of a sent patrol that misses none, all of them again */
export function uploadPhotos(patrol: OfflinePatrol, kind: 'unsent' | 'sent') {
  const missing = missingPhotos(patrol)
  return once(patrol, () => sendPhotos(patrol, kind === 'sent' && !missing.length ? patrol.photos : missing))
}

async function once(patrol: OfflinePatrol, send: () => Promise<unknown>) {
  if (isUnderWay(patrol)) return
  underWay.set(String(patrol.ins_id), '正在上传')
  // However quick the line is, the second of two taps finds the upload under way.
  const secondTap = new Promise((resolve) => setTimeout(resolve, 700))
  await Promise.all([send(), secondTap]).finally(() => underWay.delete(String(patrol.ins_id)))
}

async function sendPatrol(patrol: OfflinePatrol) {
  try {
    if (!notesOn(patrol).accepted) {
      note(patrol, { patrolDue: '记录未上传' })
      const answer = await saveOffRecord(patrol)
      if (!isAccepted(answer)) throw new Refusal(answer?.msg)
      note(patrol, { accepted: true, patrolDue: '记录已上传，手机未能标记，请再点“记录上传”' })
      toast.success(answer.msg)
    }
    if (await markPatrol(patrol)) note(patrol, { accepted: false, patrolDue: '' })
    marks.value += 1
  } catch (reason) {
    note(patrol, { patrolDue: `记录未上传：${messageOf(reason)}` })
    toast.fail(messageOf(reason))
  }
}

const goOn = '请找到该记录，点“继续上传”'

async function sendPhotos(patrol: OfflinePatrol, photos: OfflinePhoto[]) {
  // The phone hands over only the photos of the days that were asked for.
  const all = Number(patrol.ins_pic_numone ?? Number(patrol.sussessImg) + Number(patrol.failImg))
  const rest = patrol.photos.length < all ? '其余图片不在所选时间区段内, 请扩大后继续上传' : ''
  if (!photos.length && !rest) return note(patrol, { photosDue: '' })
  note(patrol, { photosDue: `图片未上传，${goOn}` })
  try {
    const { stored, damaged } = await storePhotos(patrol, photos)
    await linkPhotos(patrol, stored)
    if (stored.length && !(await markPhotos(stored))) throw new Refusal('图片已上传，手机未能标记')
    note(patrol, { photos: {}, photosDue: rest })
    marks.value += 1
    if (damaged.length) toast.fail(`第${damaged.join('、')}张图片已损坏，未上传`)
    else if (rest) toast.fail(rest)
    else toast.success('巡视图片文件上传成功')
  } catch (reason) {
    const words = messageOf(reason, '巡视图片上传失败')
    note(patrol, { photosDue: `${words}，${goOn}` })
    toast.fail(words)
  }
}

/**
 * One at a time: side by side they share a weak connection, and none arrives within its time limit. What is no picture
 * will never become one, so it is left out, by its number, and doesn't hold the others back.
 */
async function storePhotos(patrol: OfflinePatrol, photos: OfflinePhoto[]) {
  const stored: OfflinePhoto[] = []
  const damaged: number[] = []
  for (const [index, photo] of photos.entries()) {
    underWay.set(String(patrol.ins_id), `正在上传图片 ${index}/${photos.length}`)
    const number = patrol.photos.indexOf(photo) + 1
    if (!(await isWhole(photo))) {
      damaged.push(number)
      continue
    }
    if (!notesOn(patrol).photos?.[photo.pic_id]) {
      const key = await uploadPhoto(photo, readText('recodeName')).catch(() =>
        Promise.reject(new Refusal(`第${number}张图片上传失败`)),
      )
      notePhotos(patrol, [photo], key)
    }
    stored.push(photo)
  }
  return { stored, damaged }
}

async function linkPhotos(patrol: OfflinePatrol, photos: OfflinePhoto[]) {
  const noted = photos.map(({ pic_id }) => notesOn(patrol).photos?.[pic_id])
  const keys = noted.filter((key) => typeof key === 'string')
  if (!keys.length) return
  const answer = await saveOffLineRecordFile(patrol, keys)
  if (!isAccepted(answer)) throw new Refusal()
  notePhotos(patrol, photos, true)
}

const notePhotos = (patrol: OfflinePatrol, photos: OfflinePhoto[], as: string | true) =>
  note(patrol, {
    photos: { ...notesOn(patrol).photos, ...Object.fromEntries(photos.map(({ pic_id }) => [pic_id, as])) },
  })
