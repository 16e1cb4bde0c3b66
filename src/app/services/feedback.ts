/** Toasts and dialogs, callable from anywhere. Vant is loaded on first use, so that the login does not wait for it. */
import type { DialogOptions } from 'vant'
import { nextTick, ref } from 'vue'
import { addPopup } from './popups'
import { keepOffFinger, tappedRecord, takesNoTaps } from './taps'

const loadVant = () => import('./feedback-vant')

/** Says whose message it is: for an answer that comes when the user looks at something else. */
export function named(name: string | undefined, message: string) {
  if (!name || !message || message.startsWith(name)) return message
  // It may say itself which record it is about.
  const [record, ...rest] = message.split('：')
  return [name, ...(name.endsWith(record) ? rest : [message])].join('：')
}

let subject = ''
let hasSpoken = false
/** Begins the messages that are shown meanwhile with the name of what they are about, if there is one. Then it isn't silent. */
export function speakFor(name: string, act: () => void) {
  subject = name
  hasSpoken = false
  try {
    act()
    if (name && !hasSpoken) toast('已完成')
  } finally {
    subject = ''
  }
}

const show = (type: 'text' | 'success' | 'fail') => (text: unknown) => {
  const message = named(subject, String(text ?? ''))
  hasSpoken ||= message !== ''
  if (message) void loadVant().then(({ showToast }) => showToast({ type, message, wordBreak: 'break-word' }))
}

export const toast = Object.assign(show('text'), {
  success: show('success'),
  fail: show('fail'),
  /** Blocks the screen with a spinner. Returns a function that removes it. */
  loading(message: string) {
    const shown = loadVant().then(({ showToast }) =>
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

export const about = (record: string, question: Question): Question =>
  question.message.startsWith(record) ? question : { ...question, message: `${record}\n${question.message}` }

let latest: Promise<unknown> = Promise.resolve()

/**
 * Resolves with whether the dialog was confirmed. The back key and any navigation dismiss it: that is no answer. One that
 * comes while another is open waits for its turn: nobody answers a question that they haven't read.
 */
function dialog(options: DialogOptions) {
  const shown = showAfter(latest, options)
  latest = shown.catch(() => undefined)
  return shown
}

async function showAfter(previous: Promise<unknown>, options: DialogOptions) {
  const waits = ref(true)
  let dismissed = false
  let dismiss = () => {
    dismissed = true
  }
  const removePopup = addPopup(
    () => dismiss(),
    () => waits.value,
  )
  try {
    const [{ closeDialog, showDialog }] = await Promise.all([loadVant(), previous])
    if (dismissed) return undefined
    waits.value = false
    return await new Promise<boolean | undefined>((resolve) => {
      dismiss = () => {
        closeDialog()
        resolve(undefined)
      }
      showDialog({ ...options, closeOnPopstate: false }).then(
        () => resolve(true),
        () => resolve(false),
      )
      void nextTick(() => {
        const shown = document.querySelector<HTMLElement>('.van-dialog')
        keepOffFinger(shown)
        takesNoTaps(shown)
      })
    })
  } finally {
    removePopup()
  }
}

/** Asks a question and resolves with true for yes, and with nothing if it is dismissed. */
export function confirm(question: Question) {
  const { title = '提示', message, yes = '确认', no = '取消', yesFirst } = about(tappedRecord(), question)
  return dialog({
    title,
    message,
    showCancelButton: true,
    confirmButtonText: yes,
    cancelButtonText: no,
    className: yesFirst ? 'question yes-first' : 'question',
  })
}

/** Shows a message until it is acknowledged. */
export async function tellUser(message: string, title = '提示') {
  await dialog({ title, message })
}
