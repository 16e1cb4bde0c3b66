/**
 * Asks where the phone is. "获取定位中..." stands over the screen that asked until there is a position. The phone may
 * never answer, so the words take no tap away and the screen stays usable: a late answer should fill something in, and
 * open nothing over what the user has gone on to do.
 *
 * Of a screen's questions only the latest is answered. One that is asked `quietly` brings no words of its own. The first
 * position answers every screen that waits, so that a form has it also when a screen on a detour has asked since.
 */
import { createApp, shallowReactive, watch } from 'vue'
import { shownVisit } from '@/app/services/page-life'
import { UPLOAD, type Position } from '@/app/services/photos'
import { newVisit, type Visit } from '@/app/services/visit'
import PositioningBox from './PositioningBox.vue'

interface Question {
  said: boolean
  answer(position: Position): void
}

const questions = shallowReactive(new Map<Visit, Question>())
const noScreen = newVisit()
const shown = () => shownVisit() ?? noScreen

export const locate = ({ quietly = false } = {}) =>
  new Promise<Position>((answer) => {
    const visit = shown()
    questions.set(visit, { answer, said: !quietly || Boolean(questions.get(visit)?.said) })
    void UPLOAD.getLocation().then(answerAll)
  })

function answerAll(position: Position) {
  for (const { answer } of questions.values()) answer({ ...position })
  questions.clear()
}

watch(
  () => questions.get(shown())?.said,
  (said, _before, onCleanup) => said && onCleanup(openBox()),
)

/** Answers the function that closes it. */
function openBox() {
  const place = document.body.appendChild(document.createElement('div'))
  const box = createApp(PositioningBox)
  box.mount(place)
  return () => {
    box.unmount()
    place.remove()
  }
}
