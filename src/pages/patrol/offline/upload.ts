/**
 * Uploads patrols that were recorded without a connection. What a service has accepted is noted on the phone at once,
 * so that going on after a failure, or in a later run, sends only what is missing. The phone marks photos as sent when
 * they have been added to their patrol, and the patrol when it and all its photos are there.
 *
 * An upload goes on when its screen is left.
 */
import { reactive } from 'vue'
import { toast } from '@/app/services/feedback'
import { readJson, readText, store } from '@/app/services/stored'
import { saveOffLineRecordFile, saveOffRecord, uploadPhoto } from './api'
import { isSent, markPatrol, markPhotos, type OfflinePatrol, type OfflinePhoto } from './patrol-store'

/** The uploads under way by patrol: how many photos there are to send, and how many have arrived */
export const underWay = reactive(new Map<string, { all: number; arrived: number }>())

/** "记录上传": the patrol with its missing photos. They travel side by side. */
export const uploadPatrol = (patrol: OfflinePatrol) =>
  upload(patrol, missingPhotos(patrol), patrol.failImg, () => sendPatrol(patrol))

/** "继续上传": of a patrol not yet sent the missing photos, of a sent one all of them again */
export const uploadPhotos = (patrol: OfflinePatrol, again: boolean) =>
  again
    ? upload(patrol, patrol.photos, patrol.ins_pic_numone)
    : upload(patrol, missingPhotos(patrol), patrol.failImg)

const missingPhotos = ({ photos }: OfflinePatrol) => photos.filter(({ pic_status }) => !isSent(pic_status))

async function upload(
  patrol: OfflinePatrol,
  photos: OfflinePhoto[],
  /** How many photos there should be */
  wanted: OfflinePatrol['failImg'],
  alsoSend?: () => Promise<string | undefined>,
) {
  const id = nameOf(patrol)
  if (underWay.has(id)) return
  underWay.set(id, { all: photos.length, arrived: 0 })
  const [sent, added] = await Promise.allSettled([alsoSend?.(), sendPhotos(patrol, photos)])
  try {
    if (sent.status === 'rejected') throw sent.reason
    if (added.status === 'rejected') throw added.reason
    if (photos.length < Number(wanted)) throw new Error('其余图片不在所选时间区段内, 请扩大后继续上传')
    if (arrived()[id] && (await markPatrol(patrol))) note([id], undefined)
    toast.success(sent.value || (photos.length ? '巡视图片文件上传成功' : ''))
  } catch (reason) {
    toast.fail((reason as Error).message)
  } finally {
    underWay.delete(id)
  }
}

/** Answers the service's words. */
async function sendPatrol(patrol: OfflinePatrol) {
  if (arrived()[nameOf(patrol)]) return
  const answer = await saveOffRecord(patrol).catch(() => null)
  if (answer?.code !== 200) throw new Error(answer?.msg || '网络请求失败!!!')
  note([nameOf(patrol)], true)
  return answer.msg
}

async function sendPhotos(patrol: OfflinePatrol, photos: OfflinePhoto[]) {
  if (!photos.length) return
  const names = photos.map((photo) => nameOf(patrol, photo))
  // Photos that the phone has marked are sent anew, whatever is left of the last time.
  note(
    names.filter((name, index) => arrived()[name] === true && isSent(photos[index].pic_status)),
    undefined,
  )

  // One at a time: side by side they share a weak connection, and none arrives within its time limit.
  const userName = readText('recodeName')
  for (const [index, photo] of photos.entries()) {
    if (!arrived()[names[index]]) {
      const key = await uploadPhoto(photo, userName).catch(() => undefined)
      if (!key) throw new Error('巡视图片上传失败')
      note([names[index]], key)
    }
    underWay.get(nameOf(patrol))!.arrived += 1
  }

  const keys = names.map((name) => arrived()[name]).filter((key) => key !== true)
  if (keys.length) {
    const answer = await saveOffLineRecordFile(patrol, keys).catch(() => null)
    if (answer?.code !== 200) throw new Error('巡视图片上传失败')
    note(names, true)
  }
  if (await markPhotos(photos)) note(names, undefined)
}

/**
 * What has arrived and is not marked yet, so that after a mark that failed the next attempt only marks. A patrol is
 * noted as `true`; a photo with its key, and as `true` once it has been added to its patrol.
 */
const arrived = () => readJson<Record<string, string | true>>('offlineUploads') ?? {}

const note = (names: string[], as: string | true | undefined) =>
  store('offlineUploads', { ...arrived(), ...Object.fromEntries(names.map((name) => [name, as])) })

const nameOf = ({ ins_id }: OfflinePatrol, photo?: OfflinePhoto) =>
  photo ? `${ins_id}/${photo.pic_id}` : String(ins_id)
