/**
 * Toasts and dialogs, callable from anywhere. The kit's parts are fetched on first use, so that the login does not
 * wait for them.
 */
import type { DialogOptions } from 'vant'
import { addLayer } from './layers'
import type { Visit } from './visit'

const kit = () => import('./feedback-vant')

const show = (type: 'text' | 'success' | 'fail') => (message: unknown) => {
  if (message === undefined || message === null || message === '') return
  void kit().then(({ showToast }) => showToast({ type, message: String(message), wordBreak: 'break-word' }))
}

export const toast = Object.assign(show('text'), {
  success: show('success'),
  fail: show('fail'),
  /** Covers the screen until the answered function is called. */
  loading(message: string) {
    const shown = kit().then(({ showToast }) =>
      showToast({ type: 'loading', message, duration: 0, forbidClick: true }),
    )
    return () => void shown.then((toast) => toast.close())
  },
})

export interface Question {
  title?: string
  message: string
  yes?: string
  no?: string
  /** Puts "yes" on the left. */
  yesFirst?: boolean
}

/** Answers whether the dialog was confirmed. The back key and a change of screen dismiss it. */
async function dialog(options: DialogOptions) {
  let dismissed = false
  let dismiss = () => void (dismissed = true)
  const gone = addLayer(() => dismiss())
  try {
    const { closeDialog, showDialog } = await kit()
    if (dismissed) return false
    return await new Promise<boolean>((answer) => {
      dismiss = () => void (closeDialog(), answer(false))
      showDialog(options).then(
        () => answer(true),
        () => answer(false),
      )
    })
  } finally {
    gone()
  }
}

/** Asks and answers true for yes; dismissing is a no. */
export const confirm = ({ title = '提示', message, yes = '确认', no = '取消', yesFirst }: Question) =>
  dialog({
    title,
    message,
    showCancelButton: true,
    confirmButtonText: yes,
    cancelButtonText: no,
    className: yesFirst ? 'yes-first' : '',
  })

/** Shows a message until it is acknowledged. */
export const tellUser = async (message: string, title = '提示') => void (await dialog({ title, message }))

/**
 * Says that work has failed. Where the user has left its screen meanwhile, the words name the screen.
 */
export function tellFailure(visit: Visit, words: string, say: (words: string) => void = toast) {
  if (visit.shown) return say(words)
  toast.fail(visit.title ? `${visit.title}：${words}` : words)
}
