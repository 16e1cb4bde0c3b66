/**
 * Photos on their way belong to their form's visit: the form isn't sent before they have arrived, and one that arrives
 * after the user has left is there when they come back. For `PhotoField`, and for forms that lay out their own tiles.
 */
import { toast, tellFailure } from '@/app/services/feedback'
import { messageOf } from '@/app/services/http'
import { notUploaded } from '@/app/services/photos'
import { begin, keepFailure, useVisit } from '@/app/services/visit'

interface Taking<P> {
  /** Such as `(uploading) => UPLOAD.takeCamera(stamp, uploading)` */
  take(uploading: () => void): Promise<P | undefined>
  /** Puts it into the form, or files it; a failure here is the photo's. */
  arrived(photo: P): unknown
  /** Hears when the upload starts and ends */
  busy?(underWay: boolean): void
  /** The form's own words for both outcomes */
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
  }: Taking<P>) {
    let end: (() => void) | undefined
    try {
      const photo = await take(() => {
        end = begin(visit, 'photo')
        busy?.(true)
      })
      if (!photo) return
      await arrived(photo)
      if (visit.shown) toast.success(done)
      else visit.hasUnseenResult = true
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
