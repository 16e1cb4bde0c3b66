/** How the maintenance screens ask, and how they say what came of it. */
import { toast, type Question } from '@/app/services/feedback'
import type { Answer } from '@/app/services/http'

/** For `submit`: the service's own words as a success or a failure, and a gap as a failure too */
export const outcome = {
  done: ({ msg }: Answer) => toast.success(msg),
  showError: toast.fail,
  showMissing: toast.fail,
}

export const yesOrNo = (message: string): Question => ({
  title: '标题',
  message,
  yes: '是',
  no: '否',
  yesFirst: true,
})

export const yesNoOptions = [
  { text: '是', value: '1' },
  { text: '否', value: '0' },
]
