/**
 * Photo uploads belong to their form's draft: it isn't sent before they have finished, and one that finishes after the
 * user has left is there when they come back. For `PhotoField`, and for forms that lay out their own tiles.
 */
import { draftOf } from '@/app/services/drafts'
import { toast } from '@/app/services/feedback'
import { messageOf } from '@/app/services/http'
import { isViewed, tellFailure } from '@/app/services/page-life'
import { notUploaded } from '@/app/services/photos'
import { begin, useVisit } from '@/app/services/visit'

interface PhotoOptions<P> {
  /** Such as `(uploading) => UPLOAD.takeCamera(stamp, uploading)` */
  take(uploading: () => void): Promise<P | undefined>
  /** Puts the uploaded photo into the form, or saves it. An error here counts as a failed upload. */
  arrived(photo: P): unknown
  /** Called when the upload starts and ends */
  busy?(inFlight: boolean): void
  /** The form's own messages for success and failure */
  done?: string
  failed?: string
}

export function usePhotoTaking() {
  const visit = useVisit()
  return async function photograph<P>({
    take,
    arrived,
    busy,
    done = '上传成功',
    failed = notUploaded,
  }: PhotoOptions<P>) {
    let end: (() => void) | undefined
    try {
      const photo = await take(() => {
        end = begin(visit, 'photo')
        busy?.(true)
      })
      if (!photo) return
      await arrived(photo)
      if (isViewed(visit)) toast.success(done)
    } catch (reason) {
      const isGone = visit.draft && !draftOf(visit.draft.id)
      if (!isGone) tellFailure(visit, messageOf(reason, failed), toast.fail)
    } finally {
      if (end) busy?.(false)
      end?.()
    }
  }
}
