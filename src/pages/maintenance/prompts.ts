/** The confirmations and toasts that the maintenance screens share. */
import { toast, type Question } from '@/app/services/feedback'
import type { Answer } from '@/app/services/http'

/** Options for `submit`: the service's message as a success or error toast, and a missing input as an error too */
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
