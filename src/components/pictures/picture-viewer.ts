/** Shows pictures full screen. The viewer is loaded on first use. */
import { createApp } from 'vue'
import { addPopup } from '@/app/services/popups'

export interface Viewing {
  /** The picture shown first, counted from 0 */
  start?: number
  /** Shows that picture only, without its neighbours. */
  alone?: boolean
  /** Offers "下载" and "分享" for the picture shown */
  save?: boolean
  /** Other buttons, by their labels */
  actions?: Record<string, (index: number) => unknown>
  /** A picture's caption */
  caption?(index: number): string
}

/** While the viewer's code is loading, a second tap is ignored, and the user may leave. */
let opening = false

export async function viewPictures(pictures: readonly string[], viewing: Viewing = {}) {
  if (!pictures.length || opening) return
  opening = true
  let wanted = true
  const removePopup = addPopup(() => (wanted = false))
  const { default: PictureViewer } = await import('./PictureViewer.vue').finally(() => {
    opening = false
    removePopup()
  })
  if (!wanted) return
  const container = document.body.appendChild(document.createElement('div'))
  const app = createApp(PictureViewer, {
    pictures,
    ...viewing,
    onClosed() {
      app.unmount()
      container.remove()
    },
  })
  app.mount(container)
}
