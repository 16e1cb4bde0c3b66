/**
 * Asks where the phone is, under a small box "获取定位中...". The phone may never answer: the screen stays usable all
 * the while, and the box goes with the next tap anywhere, with the screen, or after a while. An answer that comes later
 * still counts.
 *
 * Only the latest question is answered; whoever asked before hears nothing. One that is asked `quietly` shows no box.
 */
import { createApp } from 'vue'
import { UPLOAD, type Position } from '@/app/services/photos'
import { router } from '@/app/services/router'
import PositioningBox from './PositioningBox.vue'

const patience = 15_000

let closeBox = () => {}

export function locate({ quietly = false } = {}): Promise<Position> {
  if (!quietly) openBox()
  return UPLOAD.getLocation().finally(() => closeBox())
}

function openBox() {
  closeBox()
  const place = document.body.appendChild(document.createElement('div'))
  const box = createApp(PositioningBox)
  const timer = setTimeout(() => close(), patience)
  const stayHere = router.afterEach(() => close())
  document.addEventListener('click', close, true)
  function close() {
    document.removeEventListener('click', close, true)
    clearTimeout(timer)
    stayHere()
    box.unmount()
    place.remove()
    if (closeBox === close) closeBox = () => {}
  }
  closeBox = close
  box.mount(place)
}
