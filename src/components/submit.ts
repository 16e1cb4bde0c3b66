/**
 * One way to send what a user has filled in: checks in order, the first gap said and nothing sent; a question where
 * there is one; one request at a time; then its outcome. A failure keeps everything as typed, and nothing leaves while
 * a photo is still on its way.
 */
import { onActivated, onDeactivated, onUnmounted, ref } from 'vue'
import { confirm, toast, type Question } from '@/app/services/feedback'
import type { Answer } from '@/app/services/http'
import { uploads } from '@/app/services/photos'

interface Submission<T> {
  /** What is missing, in the order in which it is said; empty texts are fine */
  checks?: (string | false | undefined)[]
  question?: Question
  send(): Promise<Answer<T> | null>
  /** Code 200 */
  done(answer: Answer<T>): void
  /** Where that leads, unless the user has gone elsewhere meanwhile */
  next?(): unknown
  /** Any other answer: the words to show, or the answer's own */
  refused?: string | ((answer: Answer<T> | null) => void)
  /** No answer at all */
  failed?: string
}

/** Why a form can't be sent or left yet */
export const photosUnderWay = () => uploads.value > 0 && '照片正在上传，请稍候'

export function useSubmit() {
  /** While something is on its way; not while the user is asked */
  const busy = ref(false)
  let taken = false
  let shown = true
  onActivated(() => (shown = true))
  onDeactivated(() => (shown = false))
  onUnmounted(() => (shown = false))

  async function submit<T>(submission: Submission<T>) {
    const { checks = [], question, send, done, next, refused, failed = '网络请求失败!!!' } = submission
    if (taken) return
    const gap = checks.find(Boolean) || photosUnderWay()
    if (gap) return toast(gap)

    taken = true
    try {
      if (question && !(await confirm(question))) return
      busy.value = true
      const answer = await send()
      if (answer?.code === 200) {
        done(answer)
        if (!shown || !next) return
        next()
        // Getting there takes a moment, in which another tap must not send everything again.
        await new Promise((resolve) => setTimeout(resolve, 1000))
      } else if (typeof refused === 'function') refused(answer)
      else toast(refused ?? (answer?.msg || failed))
    } catch {
      toast(failed)
    } finally {
      taken = busy.value = false
    }
  }

  return { busy, submit }
}
