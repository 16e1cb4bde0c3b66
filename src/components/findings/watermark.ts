/** A photo's watermark names the line that was chosen when it was taken. A report may be given another line afterwards. */
import { watch } from 'vue'
import type { Draft } from '@/app/services/drafts'
import { toast } from '@/app/services/feedback'
import type { Photo } from '@/app/services/photos'
import { useVisit } from '@/app/services/visit'

/** Says so once another line is chosen. Call it after `useDraft`. */
export function useWatermarkNotice(lineId: () => string) {
  const draft = useVisit().draft as Draft<{ photos: Photo[] }>
  watch(lineId, (chosen) => {
    const isPhotographed = draft.fields.photos.length + draft.photos.length > 0
    if (chosen && isPhotographed) toast('线路已更换，已拍照片的水印不变，如不符请重拍')
  })
}
