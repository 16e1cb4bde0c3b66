/** Toasts and dialogs, callable from anywhere. Vant is loaded on first use, so that the login does not wait for it. */
import type { DialogOptions } from 'vant'
import { nextTick, ref } from 'vue'
import { secondTapMs } from '@/shell'
import { addPopup } from './popups'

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

/**
 * The record whose button is being tapped. A question that follows names it: its list may just have moved under the
 * finger. So does a failure that its user hears of on another screen.
 */
let tapped = ''
export function noteTapped(name: string) {
  tapped = name
  setTimeout(() => (tapped = ''))
}
export const tappedRecord = () => tapped
export const about = (record: string, question: Question): Question =>
  question.message.startsWith(record) ? question : { ...question, message: `${record}\n${question.message}` }

/** When a control was last tapped */
let tappedAt = -Infinity
const controls = 'button, a, label, input, textarea, [role=button], [role=tab], [role=radio], [role=checkbox]'
const isControl = (target: EventTarget | null) => target instanceof Element && target.closest(controls)
document.addEventListener('click', ({ target }) => isControl(target) && (tappedAt = performance.now()), true)
/** Returns whether its user has tapped something else since. The second tap of a double tap doesn't count. */
export function watchTaps() {
  const from = performance.now() + secondTapMs
  return () => tappedAt > from
}

/** The time a user needs to see what has just appeared */
export const reactionMs = 400
/** What has appeared by itself may lie under a finger that is about to tap something else. */
export const takesNoTaps = (appeared: Element | null) =>
  void appeared?.animate({ pointerEvents: ['none', 'none'] }, reactionMs)

let latest: Promise<unknown> = Promise.resolve()

/**
 * Resolves with whether the dialog was confirmed. The back key and any navigation dismiss it. One that comes while another
 * is open waits for its turn: nobody answers a question that they haven't read.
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
    if (dismissed) return false
    waits.value = false
    return await new Promise<boolean>((resolve) => {
      dismiss = () => {
        closeDialog()
        resolve(false)
      }
      showDialog({ ...options, closeOnPopstate: false }).then(
        () => resolve(true),
        () => resolve(false),
      )
      void nextTick(() => takesNoTaps(document.querySelector('.van-dialog')))
    })
  } finally {
    removePopup()
  }
}

/** Asks a question and resolves with true for yes; dismissing is a no. */
export function confirm(question: Question) {
  const { title = '提示', message, yes = '确认', no = '取消', yesFirst } = about(tapped, question)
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
