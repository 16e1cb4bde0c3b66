/**
 * Photo uploads belong to their form's draft: it isn't sent before they have finished, and one that finishes after the
 * user has left is there when they come back. For `PhotoField`, and for forms that lay out their own tiles.
 */
import { draftOf } from '@/app/services/drafts'
import { named, toast } from '@/app/services/feedback'
import { isUnanswered, messageOf, Refusal } from '@/app/services/http'
import { isViewed, tellFailure } from '@/app/services/page-life'
import { notUploaded } from '@/app/services/photos'
import { begin, notePossibleChange, useVisit } from '@/app/services/visit'

interface PhotoOptions<P> {
  /** Such as `(uploading) => UPLOAD.takeCamera(stamp, uploading)` */
  take(uploading: () => void): Promise<P | undefined>
  /** Puts the uploaded photo into the form, or saves it to a record. An error here counts as a failed upload. */
  arrived(photo: P): unknown
  /** Called when the upload starts and ends */
  busy?(inFlight: boolean): void
  /** It is saved to a record at once, whatever becomes of the form. */
  toRecord?: boolean
  /** The form's own messages for success and failure */
  done?: string
  failed?: string
}

/** Without an answer the photo may be in its record: all screens read it again, the one with the photo too. */
function unlessSaved(reason: unknown): never {
  if (!isUnanswered(reason)) throw reason
  notePossibleChange()
  throw new Refusal('没有收到答复，照片可能已经送达，请核对')
}

export function usePhotoTaking() {
  const visit = useVisit()
  return async function photograph<P>({
    take,
    arrived,
    busy,
    done = '上传成功',
    failed = notUploaded,
    toRecord,
  }: PhotoOptions<P>) {
    /** The form was left or accepted, and nobody waits for its photo. */
    const isGone = () => !toRecord && visit.draft !== undefined && !draftOf(visit.draft.id)
    let end: (() => void) | undefined
    try {
      const photo = await take(() => {
        end = begin(visit, 'photo')
        busy?.(true)
      })
      if (!photo) return
      await Promise.resolve(arrived(photo)).catch(unlessSaved)
      if (!isGone()) toast.success(isViewed(visit) ? done : named(visit.title, done))
    } catch (reason) {
      if (!isGone()) tellFailure(visit, messageOf(reason, failed), toast.fail)
    } finally {
      if (end) busy?.(false)
      end?.()
    }
  }
}
