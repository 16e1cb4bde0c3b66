/**
 * A photo belongs to its form's draft from the moment the phone hands it over, until it is stored or its user takes it
 * out. It is uploaded at once, and again only at a tap; the form isn't sent meanwhile.
 *
 * A photo that is saved to a record by itself, whatever becomes of the form, has a draft of its own.
 *
 * For `PhotoField`, and for forms that lay out their own tiles: `<TakenTile>` shows one that isn't stored yet.
 */
import { nextTick, watch } from 'vue'
import {
  addDraft,
  draftAwaiting,
  draftFor,
  endDraft,
  isInDoubt,
  isLocked,
  isSignedIn,
  newId,
  type Draft,
  type TakenPhoto,
} from '@/app/services/drafts'
import { confirm, named, toast, type Question } from '@/app/services/feedback'
import { isUnanswered, messageOf, Refusal } from '@/app/services/http'
import { isViewed, nameOf, tellFailure } from '@/app/services/page-life'
import { notUploaded, type Source, type Stamp, type Take } from '@/app/services/photos'
import { beginUpload, dropPicture, endUpload, keepPicture, pictureOf } from '@/app/services/taken-pictures'
import { wasSignedOut } from '@/app/services/user'
import { notePossibleChange, useVisit } from '@/app/services/visit'

interface Options<P> {
  /** Takes a picture and uploads it; with `pictureOnly`, `keep` does the latter. */
  take: Take<P>
  /** The watermark of a picture that was taken at this time. It may wait a little for the phone's position. */
  stamp?(source: Source, at: number): Stamp | undefined | Promise<Stamp | undefined>
  /**
   * Puts the stored photo into the form, or adds it to its record. It may resolve with a function that takes it out of
   * there again, for a user who has taken it out meanwhile.
   */
  keep(photo: P, taken: TakenPhoto, picture: File): unknown
  toRecord?: boolean
  /** Reads the record again: one that may be there is settled if it is. */
  look?(): Promise<unknown>
  /** What they are called in "未提交" then, where the page's title doesn't say it */
  title?: string
  /** The form's own messages for success and failure */
  done?: string
  failed?: string
  question?: Question
}

/** The photo may be in its record: nothing has answered whether it was added. */
class Doubt extends Refusal {}

/** All screens read the record again, the one with the photo too. */
function unlessSaved(reason: unknown): never {
  if (!isUnanswered(reason)) throw reason
  notePossibleChange()
  throw new Doubt('没有收到答复，照片可能已经送达，请核对')
}

const tooLate = '照片已经送达，如不需要请在记录中删除'
const inDoubt = { message: '照片可能已经送达，移除后记录中可能仍有。是否移除？' }
const doubled = { message: '照片可能已经送达，再次上传会使其重复。是否再次上传？', yes: '再次上传' }

/** Nothing is added to a form while it is sent: it would pass as submitted. */
const isFree = (draft: Draft) =>
  isLocked(draft) && new Promise((resolve) => watch(() => isLocked(draft), resolve, { once: true }))

/** Questions whether a photo is to be taken out, by its id: its form may have been opened again since its upload began. */
const removals = new Map<string, Promise<void>>()

export function usePhotoTaking<P>({
  take,
  stamp,
  keep,
  toRecord,
  look,
  title,
  done = '上传成功',
  failed = notUploaded,
  question = { message: '是否确认删除' },
}: Options<P>) {
  const visit = useVisit()
  const taskOf = (field: string) => `photos ${visit.name} ${JSON.stringify(visit.query)} ${field}`
  const draftOf = (field: string) => (toRecord ? undefined : visit.draft) ?? draftFor(taskOf(field))

  function add(field: string, source: Source, picture: File) {
    const { name, query, record } = visit
    const opened = { name, query, record }
    const draft =
      draftOf(field) ??
      addDraft({ opened, fields: {}, task: taskOf(field), title: title ?? `${visit.title}照片` })
    draft.photos.push({ id: newId(), field, source, at: Date.now() })
    const photo = draft.photos.at(-1)!
    void keepPicture(photo.id, picture)
    return { draft, photo }
  }
  function drop({ id, field }: TakenPhoto, draft = draftOf(field)) {
    dropPicture(id)
    if (!draft) return
    draft.photos = draft.photos.filter((one) => one.id !== id)
    if (draft.task === taskOf(field) && !draft.photos.length) endDraft(draft)
  }
  /** It turns out to be in its record: its upload has not been ended by its user. */
  function settle(photo: TakenPhoto) {
    endUpload(photo.id)
    drop(photo)
  }
  const isThere = ({ id, field }: TakenPhoto) => draftOf(field)?.photos.some((one) => one.id === id)
  /** Asks whether something is to be done with a photo. It may turn out to be stored meanwhile. */
  async function ask(photo: TakenPhoto, question: Question) {
    const yes = await confirm(question)
    if (yes && !isThere(photo)) toast(tooLate)
    return yes && isThere(photo)
  }
  async function upload(source: Source, field: string, photo?: TakenPhoto) {
    // Another user may have signed in before it is stored.
    let draft = draftOf(field)
    const wasInDoubt = photo?.mayBeThere
    const request = new AbortController()
    const begin = (id: string) => beginUpload(id, request)
    /** Whether its user has taken it out, or given up its form */
    async function isGone() {
      await removals.get(photo!.id)
      return request.signal.aborted
    }
    const tell = (message: string) => void (draft && isSignedIn(draft) && toast(message))
    /** It stays the same if it is uploaded again elsewhere, unless its place wasn't known yet. */
    async function mark() {
      if (!photo!.stamp?.location) photo!.stamp = await stamp?.(source, photo!.at)
      return photo!.stamp as Stamp | undefined
    }
    try {
      if (photo) begin(photo.id)
      let picture = photo && (await pictureOf(photo.id))
      if (photo && !photo.stored && !picture) throw new Refusal('手机未能保留照片，请重新拍摄')
      const taken = (file: File) => {
        const form = draftOf(field)
        if (form && !draftAwaiting(form.id)) throw new Refusal('内容已提交或关闭，未包含这张照片')
        if (form?.left) form.waits ??= '尚未提交'
        picture = file
        ;({ draft, photo } = add(field, source, file))
        begin(photo.id)
      }
      const stored =
        (photo?.stored as P | undefined) ??
        (await take(source, { taken, again: picture, signal: request.signal, stamp: mark }))
      if (!photo || !draft || stored === undefined) return
      photo.stored = stored
      if (!toRecord) await isFree(draft)
      if (await isGone()) return
      if (toRecord && !isSignedIn(draft)) throw new Refusal(wasSignedOut)
      const keeping = Promise.resolve(keep(stored, photo, picture!))
      photo.mayBeThere = true
      const takeOut = await keeping.catch(unlessSaved)
      if (await isGone()) return typeof takeOut === 'function' ? takeOut() : tell(tooLate)
      drop(photo, draft)
      // Its work can't be done again elsewhere.
      if (!toRecord) draft.keptAs ??= '尚未提交'
      const rest = toRecord ? done : `照片已上传${isInDoubt(draft) ? '' : '，内容尚未提交'}`
      if (!isViewed(visit)) tell(named(nameOf(visit, draft), rest))
      else if (draft.waits) toast(rest)
      else toast.success(done)
    } catch (reason) {
      const message = messageOf(reason, failed)
      // A refusal says nothing of an earlier try.
      const mayBeThere = reason instanceof Doubt || wasInDoubt
      if (request.signal.aborted) return mayBeThere ? tell(message) : undefined
      if (photo) Object.assign(photo, { failure: message, mayBeThere })
      if (!draft || isSignedIn(draft))
        tellFailure(visit, message, toast.fail, isViewed(visit) ? undefined : draft)
    } finally {
      if (photo) endUpload(photo.id)
    }
  }

  return {
    /** Those that aren't stored yet */
    unstored: (field = '') => draftOf(field)?.photos.filter((photo) => photo.field === field) ?? [],
    photograph: (source: Source, field = '') => upload(source, field),
    async again(photo: TakenPhoto) {
      const { failure } = photo
      // From the tap on it is under way, so that a second one finds nothing to do.
      photo.failure = undefined
      if (photo.mayBeThere && look) await look().then(nextTick)
      if (!isThere(photo)) return
      const isSure = !photo.mayBeThere || (isViewed(visit) && (await ask(photo, doubled)))
      if (!isSure) photo.failure = failure
      else await upload(photo.source, photo.field, photo)
    },
    remove(photo: TakenPhoto) {
      const asked = ask(photo, photo.mayBeThere && photo.failure ? inDoubt : question).then((yes) => {
        removals.delete(photo.id)
        if (yes) drop(photo)
      })
      removals.set(photo.id, asked)
      return asked
    },
    settle,
  }
}
