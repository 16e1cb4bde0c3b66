/**
 * Uploads patrols that were recorded without a connection. A patrol and its photos are sent separately: the patrol is
 * marked as sent on the phone as soon as it is accepted, its photos once they have been linked to it, all or none.
 *
 * An upload continues when its screen is left. Until it is complete it is a draft of whoever has begun it, so that resuming
 * after a failure or a restart sends only what is missing, and so that its user can see what that is, or give it up.
 */
import { addDraft, draftFor, endDraft, ownDrafts, type Draft } from '@/app/services/drafts'
import { about, confirm, toast } from '@/app/services/feedback'
import { isAccepted, isUnanswered, Refusal, messageOf } from '@/app/services/http'
import { inTurn } from '@/app/services/in-turn'
import { readText } from '@/app/services/local-storage'
import { begin, newVisit, notePossibleChange } from '@/app/services/visit'
import { findLacking } from '@/pages/patrol-plans/api'
import { secondTapMs } from '@/shell'
import { saveOffLineRecordFile, saveOffRecord, uploadPhoto } from './api'
import {
  isSent,
  isValidPhoto,
  markPatrol,
  markPhotos,
  type OfflinePatrol,
  type OfflinePhoto,
} from './patrol-store'

interface Progress {
  title: string
  /** When the patrol was recorded, to find it by */
  time: string
  /** How far it is, while it runs */
  status?: string
  /** The patrol or its photos were sent, and nothing shows yet whether they have arrived. */
  patrolTried?: boolean
  linkTried?: boolean
  /** By photo: its key once it is stored, `true` once it has been added to its patrol */
  photos: Record<string, string | true>
  /** Messages that say what is left to do */
  patrolDue?: string
  photosDue?: string
}
type Upload = Draft<Progress>

const taskOf = ({ ins_id }: OfflinePatrol) => `offline patrol ${ins_id}`
const uploadOf = (patrol: OfflinePatrol) => draftFor(taskOf(patrol)) as Upload | undefined

export const isUploading = (patrol: OfflinePatrol) => Boolean(uploadOf(patrol)?.work.length)

/** The user's uploads that have something left to do, running or not */
export const unfinished = () =>
  ownDrafts().filter(({ opened, waits }) => opened.name === 'offLineUpload' && waits) as Upload[]

function note(upload: Upload, patch: Partial<Progress>) {
  const { patrolDue, photosDue } = Object.assign(upload.fields, patch)
  upload.waits = [patrolDue, photosDue].filter(Boolean).join('；')
}

/** Has the lists read again what the phone has marked as sent. */
const noteMarked = ({ ins_id }: OfflinePatrol) => notePossibleChange(newVisit(), ins_id)

type ReadPhotos = () => Promise<OfflinePhoto[]>

/** "记录上传": the patrol, and beside it its missing photos */
export const uploadPatrol = (patrol: OfflinePatrol, read: ReadPhotos) =>
  run(patrol, (upload) => {
    // Asked for first: the phone marks the patrol as sent only after it has handed them over.
    const photos = read()
    const filing = sendPatrol(patrol, upload)
    return Promise.all([filing, sendPhotos(patrol, upload, photos, filing)])
  })

/** "继续上传": the missing photos; where none is missing, all of them again if its user wants that */
export const uploadPhotos = (patrol: OfflinePatrol, kind: 'unsent' | 'sent', read: ReadPhotos) =>
  run(patrol, (upload) => {
    // Whoever uploads the photos has begun with the patrol, too.
    if (kind === 'unsent' && !isSent(patrol.ins_status))
      note(upload, { patrolDue: upload.fields.patrolDue || notSent })
    return sendPhotos(patrol, upload, read())
  })

async function run(patrol: OfflinePatrol, send: (upload: Upload) => Promise<unknown>) {
  if (isUploading(patrol)) return
  const upload = uploadOf(patrol) ?? addUpload(patrol)
  upload.fields.status = '正在上传'
  const end = begin(upload, 'sending')
  // However fast the connection, the second tap of a double tap must find the upload still running.
  const minDuration = new Promise((resolve) => setTimeout(resolve, secondTapMs))
  await Promise.all([send(upload), minDuration]).finally(end)
  if (!upload.waits) endDraft(upload)
}

function addUpload(patrol: OfflinePatrol): Upload {
  const { ins_line_name, ins_tower_name, ins_record_createtime: time } = patrol
  const title = [ins_line_name, ins_tower_name, time].join(' ')
  return addDraft({
    task: taskOf(patrol),
    title: '离线巡视',
    opened: { name: 'offLineUpload', query: {} },
    fields: { title, time: time ?? '', photos: {} },
  })
}

const notSent = '记录未上传'
const maybeSent = '记录可能已经送达'
const failureOf = (reason: unknown, fallback?: string) =>
  messageOf(reason, fallback) + (isUnanswered(reason) ? '，可能已经送达' : '')

async function sendPatrol(patrol: OfflinePatrol, upload: Upload) {
  const { patrolTried } = upload.fields
  try {
    note(upload, { patrolTried: true, patrolDue: maybeSent })
    const hasArrived = patrolTried && (await findLacking(patrol.ins_id)) !== undefined
    const answer = hasArrived ? { code: 200, msg: '上次提交已送达' } : await saveOffRecord(patrol)
    if (!isAccepted(answer)) throw new Refusal(answer?.msg)
    toast.success(answer.msg)
    note(upload, { patrolDue: '记录已上传，手机未能标记，如仍在“未上传”中，请再点“记录上传”' })
    if (await markPatrol(patrol)) note(upload, { patrolTried: false, patrolDue: '' })
    noteMarked(patrol)
  } catch (reason) {
    // A refusal answers this try only.
    const inDoubt = patrolTried || isUnanswered(reason)
    const patrolDue = `${inDoubt ? maybeSent : notSent}：${messageOf(reason)}`
    note(upload, { patrolTried: inDoubt, patrolDue })
    toast.fail(failureOf(reason))
  }
}

const resumeHint = '请找到该记录，点“继续上传”'
const question = { message: '该记录的图片已全部上传，再次上传会使其重复。是否再次上传？', yes: '再次上传' }

async function sendPhotos(
  patrol: OfflinePatrol,
  upload: Upload,
  reading: Promise<OfflinePhoto[]>,
  filing?: Promise<void>,
) {
  note(upload, { photosDue: `图片未上传，${resumeHint}` })
  try {
    const photos = await reading
    const { ins_pic_numone, sussessImg, failImg } = patrol
    const counted = Number(ins_pic_numone ?? Number(sussessImg) + Number(failImg))
    const othersMessage = photos.length < counted ? '手机未能交出全部图片，请稍后继续上传' : ''
    let missing = photos.filter(({ pic_status }) => !isSent(pic_status))
    if (!missing.length && !othersMessage) {
      const { title, photos: states } = upload.fields
      // The phone may have marked them without having said so in time.
      const areAdded = Object.values(states).includes(true)
      const mayRepeat = !filing && photos.length > 0 && !areAdded
      if (!mayRepeat || !(await confirm(about(title, question)))) return note(upload, { photosDue: '' })
      missing = photos
    }
    const { stored, damaged } = await storeInTurn(() => storePhotos(upload, photos, missing))
    await linkPhotos(patrol, upload, stored, filing)
    const areMarked = !stored.length || (await markPhotos(stored))
    noteMarked(patrol)
    if (!areMarked) throw new Refusal('图片已上传，手机未能标记')
    if (damaged.length) toast.fail(`第${damaged.join('、')}张图片已损坏，未上传`)
    else if (othersMessage) toast.fail(othersMessage)
    else toast.success('巡视图片文件上传成功')
    note(upload, { photos: {}, photosDue: othersMessage })
  } catch (reason) {
    const message = failureOf(reason, '巡视图片上传失败')
    note(upload, { photosDue: `${message}，${resumeHint}` })
    toast.fail(message)
  }
}

/** Those of several patrols, too, go up one at a time: in parallel they share a weak connection and all time out. */
const storeInTurn = inTurn()

/**
 * Uploads those of a patrol's photos that are missing, one after the other. A damaged photo can never succeed, so it is
 * skipped and reported by its number, and doesn't hold the others back.
 */
async function storePhotos({ fields }: Upload, photos: OfflinePhoto[], missing: OfflinePhoto[]) {
  const stored: OfflinePhoto[] = []
  const damaged: number[] = []
  const userName = readText('recodeName')
  for (const [index, photo] of missing.entries()) {
    fields.status = `正在上传图片 ${index}/${missing.length}`
    const number = photos.indexOf(photo) + 1
    if (!(await isValidPhoto(photo))) {
      damaged.push(number)
      continue
    }
    fields.photos[photo.pic_id] ??= await uploadPhoto(photo, userName).catch(() =>
      Promise.reject(new Refusal(`第${number}张图片上传失败`)),
    )
    stored.push(photo)
  }
  return { stored, damaged }
}

async function linkPhotos(
  patrol: OfflinePatrol,
  upload: Upload,
  photos: OfflinePhoto[],
  filing?: Promise<void>,
) {
  const { linkTried, photos: states } = upload.fields
  const keys = photos.map(({ pic_id }) => states[pic_id]).filter((key) => typeof key === 'string')
  if (!keys.length) return
  // Only the patrol itself shows whether an earlier try had arrived.
  if (linkTried) await filing
  const left = linkTried ? await findLacking(patrol.ins_id, keys) : keys
  if (!left)
    throw new Refusal(
      `图片可能已经送达，${isSent(patrol.ins_status) ? '须与已上传的记录核对' : '记录上传后才能核对'}`,
    )
  if (left.length) {
    note(upload, { linkTried: true })
    const answer = await saveOffLineRecordFile(patrol, left)
    note(upload, { linkTried: false })
    if (!isAccepted(answer)) throw new Refusal()
  }
  for (const { pic_id } of photos) states[pic_id] = true
}
