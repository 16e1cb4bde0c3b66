/**
 * A photo belongs to its form's draft from the moment the phone hands it over, until it is stored or its user takes it
 * out. It is uploaded at once, and again only at a tap; the form isn't sent meanwhile.
 *
 * A photo that is saved to a record by itself, whatever becomes of the form, has a draft of its own.
 *
 * For `PhotoField`, and for forms that lay out their own tiles: `<TakenTile>` shows one that isn't stored yet.
 */
import { addDraft, draftFor, endDraft, newId, type Draft, type TakenPhoto } from '@/app/services/drafts'
import { confirm, named, toast, type Question } from '@/app/services/feedback'
import { isUnanswered, messageOf, Refusal } from '@/app/services/http'
import { isViewed, nameOf, tellFailure } from '@/app/services/page-life'
import { notUploaded, type Source, type Stamp, type Take } from '@/app/services/photos'
import { dropPicture, keepPicture, pictureOf } from '@/app/services/taken-pictures'
import { notePossibleChange, useVisit } from '@/app/services/visit'

interface Options<P> {
  /** Takes a picture and uploads it; with `pictureOnly`, `keep` does the latter. */
  take: Take<P>
  /** The watermark, where it gets one */
  stamp?(source: Source): Stamp | undefined
  /** Puts the stored photo into the form, or adds it to its record */
  keep(photo: P, taken: TakenPhoto, picture: File): unknown
  toRecord?: boolean
  /** What they are called in "未提交" then, where the page's title doesn't say it */
  title?: string
  /** The form's own messages for success and failure */
  done?: string
  failed?: string
  question?: Question
}

export function usePhotoTaking<P>({
  take,
  stamp,
  keep,
  toRecord,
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
    draft.keeps = true
    const photo = draft.photos.at(-1)!
    void keepPicture(photo.id, picture)
    return { draft, photo }
  }
  const isThere = (photo: TakenPhoto, draft?: Draft) => draft?.photos.some(({ id }) => id === photo.id)
  function drop(photo: TakenPhoto, draft = draftOf(photo.field)) {
    dropPicture(photo.id)
    if (!draft) return
    draft.photos = draft.photos.filter(({ id }) => id !== photo.id)
    if (draft.task === taskOf(photo.field) && !draft.photos.length) endDraft(draft)
  }

  async function upload(source: Source, field: string, photo?: TakenPhoto) {
    let draft = draftOf(field)
    try {
      let picture = photo && (await pictureOf(photo.id))
      if (photo && !picture) throw new Refusal('手机未能保留照片，请重新拍摄')
      const taken = (file: File) => {
        picture = file
        ;({ draft, photo } = add(field, source, file))
      }
      const stored = await take(source, { taken, again: picture, stamp: () => stamp?.(source) })
      // Its user may have taken it out meanwhile.
      if (!photo || stored === undefined || !isThere(photo, draft)) return
      await keep(stored, photo, picture!)
      drop(photo, draft)
      if (isViewed(visit)) toast.success(done)
      else toast.success(named(nameOf(visit, draft), toRecord ? done : '照片已上传，内容尚未提交'))
    } catch (reason) {
      const inDoubt = toRecord && isUnanswered(reason)
      const message = inDoubt ? '没有收到答复，照片可能已经送达，请核对' : messageOf(reason, failed)
      if (inDoubt) notePossibleChange(visit)
      if (photo && !isThere(photo, draft)) return
      if (photo) photo.failure = message
      tellFailure(visit, message, toast.fail, isViewed(visit) ? undefined : draft)
    }
  }

  return {
    /** Those that aren't stored yet */
    unstored: (field = '') => draftOf(field)?.photos.filter((photo) => photo.field === field) ?? [],
    photograph: (source: Source, field = '') => upload(source, field),
    again(photo: TakenPhoto) {
      // From the tap on it is under way, so that a second one finds nothing to do.
      photo.failure = undefined
      return upload(photo.source, photo.field, photo)
    },
    async remove(photo: TakenPhoto) {
      if (await confirm(question)) drop(photo)
    },
  }
}
