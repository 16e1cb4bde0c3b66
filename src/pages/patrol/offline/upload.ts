/**
 * Uploads patrols that were recorded without a connection. A patrol and its photos are sent separately: the patrol is
 * marked as sent on the phone as soon as it is accepted, its photos once they have been linked to it, all or none.
 *
 * An upload continues when its screen is left. Its progress is stored on the phone until it is complete, so that
 * resuming after a failure or a restart sends only what is missing, and so that the screen can show what that is.
 */
import { reactive, ref } from 'vue'
import { addDraft, draftOf, endDraft } from '@/app/services/drafts'
import { about, confirm, toast } from '@/app/services/feedback'
import { isAccepted, isUnanswered, Refusal, messageOf } from '@/app/services/http'
import { inTurn } from '@/app/services/in-turn'
import { readJson, readText, store } from '@/app/services/local-storage'
import { newVisit, notePossibleChange } from '@/app/services/visit'
import { findLacking } from '@/pages/patrol-plans/api'
import { secondTapMs } from '@/shell'
import { saveOffLineRecordFile, saveOffRecord, uploadPhoto } from './api'
import {
  isSent,
  isValidPhoto,
  markedIn,
  markPatrol,
  markPhotos,
  weekFrom,
  type OfflinePatrol,
  type OfflinePhoto,
} from './patrol-store'

// --- Stored progress

interface Progress {
  title: string
  /** When the patrol was recorded, to find it by */
  time: string
  /** The service has the patrol, and the phone has not marked it yet. */
  accepted?: boolean
  /** The patrol or its photos were sent, and may have arrived without an answer. */
  patrolTried?: boolean
  linkTried?: boolean
  /** By photo: its key once it is stored, `true` once it has been added to its patrol */
  photos?: Record<string, string | true>
  /** Messages that say what is left to do */
  patrolDue?: string
  photosDue?: string
}

const revision = ref(0)
/** Where the phone has no room for the progress, it lives until the application ends. */
let unstored: Record<string, Progress> | undefined
function allProgress() {
  void revision.value
  return unstored ?? readJson<Record<string, Progress>>('offlineUploads') ?? {}
}
const progressOf = ({ ins_id }: OfflinePatrol): Partial<Progress> => allProgress()[ins_id] ?? {}

function saveProgress(patrol: OfflinePatrol, patch: Partial<Progress>) {
  const { ins_id, ins_line_name, ins_tower_name, ins_record_createtime } = patrol
  const title = [ins_line_name, ins_tower_name, ins_record_createtime].join(' ')
  const progress = { ...progressOf(patrol), ...patch, title, time: ins_record_createtime ?? '' }
  const { [ins_id]: _before, ...all } = allProgress()
  if (messageIn(progress)) all[ins_id] = progress
  unstored = store('offlineUploads', all) ? undefined : all
  revision.value += 1
  list(ins_id, progress)
}

const draftId = (id: string) => `offline patrol ${id}`

/**
 * It also stands in the list of what isn't submitted, for whoever has begun to upload it, and can't be given up there
 * while it is being sent.
 */
function list(id: string, { title, ...left }: Progress) {
  const listed = draftOf(draftId(id))
  const waits = messageIn(left)
  const work = isUploading({ ins_id: id }) ? ['sending' as const] : []
  const opened = { name: 'offLineUpload', query: {}, record: { name: title } } as const
  if (!waits) return listed && endDraft(listed)
  if (listed) Object.assign(listed, { waits, work })
  else addDraft({ id: draftId(id), opened, title: '离线巡视', fields: {}, waits, work })
}

const messageIn = ({ patrolDue, photosDue }: Partial<Progress>) =>
  [patrolDue, photosDue].filter(Boolean).join('；')

/** The status message of each running upload, by patrol id */
const running = reactive(new Map<string, string>())
export const isUploading = ({ ins_id }: Pick<OfflinePatrol, 'ins_id'>) => running.has(String(ins_id))

/** The uploads that are running, or have ended with something left to do */
export const unfinished = () =>
  Object.entries(allProgress()).map(([id, progress]) => ({
    id,
    title: progress.title,
    time: progress.time,
    /** The tab that has it */
    kind: progress.patrolDue ? ('unsent' as const) : ('sent' as const),
    running: running.has(id),
    message: running.get(id) ?? messageIn(progress),
  }))

/** The phone may have marked a patrol without having said so in time: nothing of that is left to do. */
export async function endMarked() {
  for (const { accepted, time } of Object.values(allProgress())) {
    const marked = accepted ? await markedIn(weekFrom(time)).catch(() => []) : []
    for (const patrol of marked)
      if (progressOf(patrol).accepted) saveProgress(patrol, { accepted: false, patrolDue: '' })
  }
}

/** Has the lists read again what the phone has marked as sent. */
const noteMarked = ({ ins_id }: OfflinePatrol) => notePossibleChange(newVisit(), ins_id)

// --- The uploads

type ReadPhotos = () => Promise<OfflinePhoto[]>

/** "记录上传": the patrol, and beside it its missing photos */
export const uploadPatrol = (patrol: OfflinePatrol, read: ReadPhotos) =>
  runExclusively(patrol, () => {
    // Asked for first: the phone marks the patrol as sent only after it has handed them over.
    const photos = read()
    const filing = sendPatrol(patrol)
    return Promise.all([filing, sendPhotos(patrol, photos, filing)])
  })

/** "继续上传": the missing photos; where none is missing, all of them again if its user wants that */
export const uploadPhotos = (patrol: OfflinePatrol, kind: 'unsent' | 'sent', read: ReadPhotos) =>
  runExclusively(patrol, () => {
    // Whoever uploads the photos has begun with the patrol, too.
    if (kind === 'unsent' && !isSent(patrol.ins_status))
      saveProgress(patrol, { patrolDue: progressOf(patrol).patrolDue || notSent })
    return sendPhotos(patrol, read())
  })

async function runExclusively(patrol: OfflinePatrol, send: () => Promise<unknown>) {
  if (isUploading(patrol)) return
  running.set(String(patrol.ins_id), '正在上传')
  // However fast the connection, the second tap of a double tap must find the upload still running.
  const minDuration = new Promise((resolve) => setTimeout(resolve, secondTapMs))
  await Promise.all([send(), minDuration]).finally(() => {
    running.delete(String(patrol.ins_id))
    const left = allProgress()[patrol.ins_id]
    if (left) list(patrol.ins_id, left)
  })
}

const notSent = '记录未上传'
const maybeSent = '记录可能已经送达'
const failureOf = (reason: unknown, fallback?: string) =>
  messageOf(reason, fallback) + (isUnanswered(reason) ? '，可能已经送达' : '')

async function sendPatrol(patrol: OfflinePatrol) {
  const { accepted, patrolTried } = progressOf(patrol)
  try {
    if (!accepted) {
      saveProgress(patrol, { patrolTried: true, patrolDue: maybeSent })
      const hasArrived = patrolTried && (await findLacking(patrol.ins_id)) !== undefined
      const answer = hasArrived ? { code: 200, msg: '上次提交已送达' } : await saveOffRecord(patrol)
      if (!isAccepted(answer)) throw new Refusal(answer?.msg)
      saveProgress(patrol, { accepted: true, patrolDue: '记录已上传，手机未能标记，请再点“记录上传”' })
      toast.success(answer.msg)
    }
    if (await markPatrol(patrol)) saveProgress(patrol, { accepted: false, patrolDue: '' })
    noteMarked(patrol)
  } catch (reason) {
    // A refusal answers this try only.
    const inDoubt = patrolTried || isUnanswered(reason)
    const patrolDue = `${inDoubt ? maybeSent : notSent}：${messageOf(reason)}`
    saveProgress(patrol, { patrolTried: inDoubt, patrolDue })
    toast.fail(failureOf(reason))
  }
}

const resumeHint = '请找到该记录，点“继续上传”'
const question = { message: '该记录的图片已全部上传，再次上传会使其重复。是否再次上传？', yes: '再次上传' }

async function sendPhotos(patrol: OfflinePatrol, reading: Promise<OfflinePhoto[]>, filing?: Promise<void>) {
  saveProgress(patrol, { photosDue: `图片未上传，${resumeHint}` })
  try {
    const photos = await reading
    const { ins_pic_numone, sussessImg, failImg } = patrol
    const counted = Number(ins_pic_numone ?? Number(sussessImg) + Number(failImg))
    const othersMessage = photos.length < counted ? '手机未能交出全部图片，请稍后继续上传' : ''
    let missing = photos.filter(({ pic_status }) => !isSent(pic_status))
    if (!missing.length && !othersMessage) {
      const { title = '', photos: states = {} } = progressOf(patrol)
      // The phone may have marked them without having said so in time.
      const areAdded = Object.values(states).includes(true)
      const mayRepeat = !filing && photos.length > 0 && !areAdded
      if (!mayRepeat || !(await confirm(about(title, question))))
        return saveProgress(patrol, { photosDue: '' })
      missing = photos
    }
    const { stored, damaged } = await storeInTurn(() => storePhotos(patrol, photos, missing))
    await linkPhotos(patrol, stored, filing)
    const areMarked = !stored.length || (await markPhotos(stored))
    noteMarked(patrol)
    if (!areMarked) throw new Refusal('图片已上传，手机未能标记')
    if (damaged.length) toast.fail(`第${damaged.join('、')}张图片已损坏，未上传`)
    else if (othersMessage) toast.fail(othersMessage)
    else toast.success('巡视图片文件上传成功')
    saveProgress(patrol, { photos: {}, photosDue: othersMessage })
  } catch (reason) {
    const message = failureOf(reason, '巡视图片上传失败')
    saveProgress(patrol, { photosDue: `${message}，${resumeHint}` })
    toast.fail(message)
  }
}

/** Those of several patrols, too, go up one at a time: in parallel they share a weak connection and all time out. */
const storeInTurn = inTurn()

/**
 * Uploads those of a patrol's photos that are missing, one after the other. A damaged photo can never succeed, so it is
 * skipped and reported by its number, and doesn't hold the others back.
 */
async function storePhotos(patrol: OfflinePatrol, photos: OfflinePhoto[], missing: OfflinePhoto[]) {
  const stored: OfflinePhoto[] = []
  const damaged: number[] = []
  const userName = readText('recodeName')
  for (const [index, photo] of missing.entries()) {
    running.set(String(patrol.ins_id), `正在上传图片 ${index}/${missing.length}`)
    const number = photos.indexOf(photo) + 1
    if (!(await isValidPhoto(photo))) {
      damaged.push(number)
      continue
    }
    if (!progressOf(patrol).photos?.[photo.pic_id]) {
      const key = await uploadPhoto(photo, userName).catch(() =>
        Promise.reject(new Refusal(`第${number}张图片上传失败`)),
      )
      savePhotoProgress(patrol, [photo], key)
    }
    stored.push(photo)
  }
  return { stored, damaged }
}

async function linkPhotos(patrol: OfflinePatrol, photos: OfflinePhoto[], filing?: Promise<void>) {
  const states = photos.map(({ pic_id }) => progressOf(patrol).photos?.[pic_id])
  const keys = states.filter((key) => typeof key === 'string')
  if (!keys.length) return
  const { linkTried } = progressOf(patrol)
  // Only the patrol itself shows whether an earlier try had arrived.
  if (linkTried) await filing
  const left = linkTried ? await findLacking(patrol.ins_id, keys) : keys
  if (!left)
    throw new Refusal(
      `图片可能已经送达，${isSent(patrol.ins_status) ? '须与已上传的记录核对' : '记录上传后才能核对'}`,
    )
  if (left.length) {
    saveProgress(patrol, { linkTried: true })
    const answer = await saveOffLineRecordFile(patrol, left)
    saveProgress(patrol, { linkTried: false })
    if (!isAccepted(answer)) throw new Refusal()
  }
  savePhotoProgress(patrol, photos, true)
}

const savePhotoProgress = (patrol: OfflinePatrol, photos: OfflinePhoto[], state: string | true) =>
  saveProgress(patrol, {
    photos: {
      ...progressOf(patrol).photos,
      ...Object.fromEntries(photos.map(({ pic_id }) => [pic_id, state])),
    },
  })
