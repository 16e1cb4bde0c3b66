/**
 * Photo uploads belong to their form's visit: the form isn't sent before they have finished, and one that finishes
 * after the user has left is there when they come back. For `PhotoField`, and for forms that lay out their own tiles.
 */
import { toast, tellFailure } from '@/app/services/feedback'
import { HttpFailure, messageOf, Refusal } from '@/app/services/http'
import { notUploaded } from '@/app/services/photos'
import { begin, keepFailure, newVisit, noteFiled, useVisit } from '@/app/services/visit'

interface PhotoOptions<P> {
  /** Such as `(uploading) => UPLOAD.takeCamera(stamp, uploading)` */
  take(uploading: () => void): Promise<P | undefined>
  /** Puts the uploaded photo into the form, or saves it to a record. An error here counts as a failed upload. */
  arrived(photo: P): unknown
  /** Called when the upload starts and ends */
  busy?(inFlight: boolean): void
  /** The form's own messages for success and failure */
  done?: string
  failed?: string
}

/** Without an answer the photo may be in its record: all screens read it again, the one with the photo too. */
function unlessSaved(reason: unknown): never {
  const isAnswered = !(reason instanceof HttpFailure) || (reason.status > 0 && reason.status < 500)
  if (isAnswered) throw reason
  noteFiled(newVisit())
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
  }: PhotoOptions<P>) {
    let end: (() => void) | undefined
    try {
      const photo = await take(() => {
        end = begin(visit, 'photo')
        busy?.(true)
      })
      if (!photo) return
      await Promise.resolve(arrived(photo)).catch(unlessSaved)
      if (visit.isForm && !visit.shown) visit.hasUnseenResult = true
      else toast.success(visit.shown || !visit.title ? done : `${visit.title}：${done}`)
    } catch (reason) {
      const message = messageOf(reason, failed)
      keepFailure(visit, message)
      tellFailure(visit, message, toast.fail)
    } finally {
      if (end) busy?.(false)
      end?.()
    }
  }
}
