/** Shows pictures full screen. The viewer is fetched with its first use. */
import { createApp } from 'vue'
import { addLayer } from '@/app/services/layers'

export interface Viewing {
  /** The picture shown first, counted from 0 */
  start?: number
  /** Offers "下载" and "分享" for the picture shown */
  save?: boolean
  /** Other buttons, by their words */
  actions?: Record<string, (index: number) => unknown>
  /** What stands under a picture */
  caption?(index: number): string
  onClose?(): void
}

/** While the viewer is fetched, a second tap opens no second one, and the user may leave. */
let opening = false

export async function viewPictures(pictures: readonly string[], viewing: Viewing = {}) {
  if (!pictures.length || opening) return
  opening = true
  let wanted = true
  const arrived = addLayer(() => (wanted = false))
  const { default: PictureViewer } = await import('./PictureViewer.vue').finally(() => {
    opening = false
    arrived()
  })
  if (!wanted) return
  const place = document.body.appendChild(document.createElement('div'))
  const app = createApp(PictureViewer, {
    pictures,
    ...viewing,
    onClosed() {
      app.unmount()
      place.remove()
      viewing.onClose?.()
    },
  })
  app.mount(place)
}
