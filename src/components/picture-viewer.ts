/** Shows pictures full screen. The viewer is fetched with its first use. */
import { createApp } from 'vue'

export interface Viewing {
  /** The picture shown first, counted from 0 */
  start?: number
  /** Offers "下载" and "分享" for the picture shown */
  save?: boolean
  /** What stands under a picture */
  caption?(index: number): string
  onClose?(): void
}

export async function viewPictures(pictures: readonly string[], viewing: Viewing = {}) {
  if (!pictures.length) return
  const { default: PictureViewer } = await import('./PictureViewer.vue')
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
