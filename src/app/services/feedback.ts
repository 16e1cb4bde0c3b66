/**
 * Toasts and dialogs, callable from anywhere. The kit's parts are fetched on first use, so that the login does not
 * wait for them.
 */
const kit = () => import('./feedback-kit')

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

/** Asks and answers true for yes; dismissing is a no. */
export const confirm = async ({ title = '提示', message, yes = '确认', no = '取消', yesFirst }: Question) =>
  (await kit())
    .showConfirmDialog({
      title,
      message,
      confirmButtonText: yes,
      cancelButtonText: no,
      className: yesFirst ? 'yes-first' : '',
    })
    .then(() => true)
    .catch(() => false)

/** Shows a message until it is acknowledged. */
export const tellUser = async (message: string, title = '提示') => {
  await (await kit()).showDialog({ title, message })
}
