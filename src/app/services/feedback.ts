/** Toasts and dialogs, callable from anywhere. Vant is loaded on first use, so that the login does not wait for it. */
import type { DialogOptions } from 'vant'
import { ref } from 'vue'
import { addPopup } from './popups'

const loadVant = () => import('./feedback-vant')

/** Says whose message it is, for a user who looks at something else. */
export const named = (name: string, message: string) => [name, message].filter(Boolean).join('：')

const show = (type: 'text' | 'success' | 'fail') => (text: unknown) => {
  const message = String(text ?? '')
  if (message) void loadVant().then(({ showToast }) => showToast({ type, message, wordBreak: 'break-word' }))
}

export const toast = Object.assign(show('text'), {
  success: show('success'),
  fail: show('fail'),
})

export interface Question {
  title?: string
  message: string
  yes?: string
  no?: string
  /** Puts "yes" on the left. */
  yesFirst?: boolean
}

/** Begins a question with what it is about. */
export const about = (record: string, question: Question): Question =>
  record ? { ...question, message: `${record}\n${question.message}` } : question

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
    })
  } finally {
    removePopup()
  }
}

/** Asks a question and resolves with true for yes, and with nothing if it is dismissed. */
export function confirm(question: Question) {
  const { title = '提示', message, yes = '确认', no = '取消', yesFirst } = question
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
