/**
 * The trial of a form: it is looked at; filled in; sent by two quick taps while nothing else is in reach, and refused; left
 * and opened anew, and from the list of what isn't submitted, a day later; photographed anew, elsewhere; sent after a
 * colleague has changed the record; sent and left before the answer is lost; opened after a restart; changed; sent again;
 * and accepted at last.
 *
 * Nothing is lost, doubled or stuck. Each try sends what the first one did, and nothing old that its user hasn't entered.
 * While a report may have arrived, it can be read and nothing in it changed.
 */
import { onTestFinished, vi } from 'vitest'
import { hasInput, ownDrafts, readDrafts, waitingDrafts } from '@/app/services/drafts'
import { baseOf, inputIn } from '@/app/services/input'
import { store } from '@/app/services/local-storage'
import { dropScreens, shownVisit } from '@/app/services/page-life'
import type { Position } from '@/app/services/photos'
import { closeTop } from '@/app/services/popups'
import { awaitsPicture } from '@/app/services/taken-pictures'
import { router } from '@/app/services/router'
import { isSecret } from '@/app/services/secrets'
import { camera, fieldsOf, goodAnswer, historySettled, networkError, open, sleep, tapTwice, visible } from '.'
import { fillIn, popups, tap, typeInto } from './filling-in'
import { flushTasks, screenOf, settle, start, timers, type Fault, type Responder, type Trial } from './stage'

const refusing = () => ({ code: 500, msg: '服务维护中' })

/** What a request carries, field by field. A file counts by its type. */
async function textOf(request: Request) {
  const fields = Object.entries(await fieldsOf(request)).sort()
  const valueOf = (value: unknown) => (value instanceof Blob ? value.type : JSON.stringify(value))
  return [new URL(request.url).pathname, ...fields.map(([name, value]) => `${name}: ${valueOf(value)}`)]
}

/** The Chinese texts within values */
const textsIn = (values: unknown) => [
  ...new Set(JSON.stringify(values ?? '').match(/(?<=")[^"\\]*[\u4e00-\u9fff][^"\\]*(?=")/g)),
]
/** What a colleague makes of these texts */
const changedBy = (texts: string[]) => (json: string) =>
  texts.reduce((all, text) => all.replaceAll(`"${text}"`, `"${text}改"`), json)

/** Waits until nothing loads or uploads any more, without letting much time pass. */
async function rest() {
  const deadline = performance.now() + 5000
  const busy = () =>
    awaitsPicture() ||
    shownVisit()?.work.length ||
    visible('.van-loading, .van-skeleton, [aria-busy=true]').length
  do await settle(undefined, 1000)
  while (busy() && performance.now() < deadline)
}

/** Waits for something that takes no more than these seconds on the application's clock. */
async function within(seconds: number, condition: () => unknown) {
  for (let second = 0; second <= seconds && !condition(); second++) {
    for (let wait = 0; wait < 10 && !condition(); wait++) await sleep(20)
    if (!condition()) vi.advanceTimersByTime(1000)
  }
}

function difference(does: string, now: string[], before: string[]) {
  const [added, lost] = [
    now.filter((one) => !before.includes(one)),
    before.filter((one) => !now.includes(one)),
  ]
  return now.join() !== before.join() && `${does} "${added.join(' ')}" in place of "${lost.join(' ')}"`
}

/** How the services answer what isn't part of filing a report */
type Line = 'good' | 'dead' | 'slow'

/** Fills in a form and tries to send it until it is accepted, leaving it and coming back in every way. */
export const fillInAndSend: Trial = async function* (
  route,
  { as, query, record, shell, local, filling },
  skip,
) {
  if (filling?.elsewhere) skip('is tried by a test of its own')
  const name = String(route.name)
  /** What each try has sent */
  const tries: Promise<string[]>[][] = []
  let submitted: Responder
  let line: Line = 'good'
  /** Lets the slow answers come */
  const late: (() => void)[] = []
  /** Texts that a colleague has changed in all that is read */
  let changed = (json: string) => json
  async function respond(request: Request) {
    const isSending = ownDrafts().some(({ work }) => work.includes('sending'))
    if (isSending && !/receiveheart|vpnConnect/.test(request.url)) {
      tries.at(-1)!.push(textOf(request))
      return submitted(request)
    }
    if (line === 'dead') return networkError()
    if (line === 'slow') await new Promise<void>((resolve) => late.push(resolve))
    const answer = await goodAnswer(request)
    return /json/.test(answer.headers.get('content-type') ?? '')
      ? new Response(changed(await answer.text()), answer)
      : answer
  }
  // The phone moves on all the time.
  let metres = 0
  const moving = () => ({ lat: 31 + ++metres / 100_000, lon: 112, address: '云汉市' })
  const phone = { ...camera, 'ShowActivityPlugin.getAddress': moving, ...shell }
  const geolocation = vi.spyOn(navigator.geolocation, 'getCurrentPosition')
  geolocation.mockImplementation((found) => {
    const { lat: latitude, lon: longitude } = moving()
    found({ coords: { latitude, longitude, accuracy: 5 } } as GeolocationPosition)
  })
  onTestFinished(() => geolocation.mockRestore())
  await start('waiting', { as, shell: phone }, respond, [...timers, 'Date'])
  async function openForm() {
    await open(name, { query, record })
    if (filling?.opener) {
      await rest()
      tap(filling.opener)
    }
    await flushTasks()
  }
  await openForm()
  const kept = shownVisit()?.draft
  await rest()
  if (!kept) {
    const fillable = visible('.page main :is(textarea, input:not([type=search]), .unset, .photo-grid .add)')
    if (local || !fillable.length || !visible('.page > footer button').length) skip('holds no form')
    return yield ['opened', ['keeps no draft of what is filled in']]
  }
  const draft = kept
  yield ['looked at', [hasInput(draft) && `counts as filled in: ${[...inputIn(draft)].join()}`]]
  const place = () => (draft.fields as { position: Partial<Position> }).position

  const frame = () => (filling?.opener ? popups()[0] : screenOf(route).querySelector<HTMLElement>('.page')!)
  const form = () => frame().querySelector<HTMLElement>('main, .content')!
  const inputs = () => visible('input, textarea', form()) as HTMLInputElement[]
  /** Choices, inputs, ticks and photos, whether a picture has loaded or not */
  const shown = () => {
    const opened = String(router.currentRoute.value.name)
    if (opened !== name || !frame()) return [`the screen ${opened}`]
    const choices = visible('.form-row, button', form()).map(({ innerText }) => innerText)
    const ticks = visible('[aria-checked]', form()).map((one) => one.innerText + one.ariaChecked)
    const photos = `${visible('figure', form()).length} photos`
    return [
      ...choices.filter((text) => text && text !== '加载失败'),
      ...inputs().map(({ value }) => value),
      ...ticks,
      photos,
    ]
  }
  const blank = shown()
  let filledIn = blank
  /** What the phone doesn't keep, by its place among the inputs */
  let secrets: [number, string][] = []
  async function retypeSecrets() {
    for (const [place, text] of secrets) {
      const input = inputs()[place]
      if (input && !input.closest('[inert]')) typeInto(input, text)
      await flushTasks()
    }
  }
  function different() {
    // After a restart, what can only be read lacks what the phone doesn't keep.
    const lost = secrets.filter(([place]) => inputs()[place]?.closest('[inert]') && !inputs()[place].value)
    const expected = filledIn.map((one) => (lost.some(([, text]) => text === one) ? '' : one))
    return difference('shows', shown(), expected)
  }
  const typed = () => filledIn.filter((one) => !blank.includes(one))
  const stillTyped = (): Fault =>
    shown().some((one) => typed().includes(one)) && 'shows what was typed for another'

  /** While it may have arrived, nothing in it can be used, and it can be read to its end. */
  function isFixed(): Fault {
    const usable = visible('input, textarea, button, [role=checkbox], [role=radio]', form())
    return (
      (form().closest('[inert]') && "can't be read") ||
      (usable.some((one) => !one.closest('[inert], :disabled')) && 'can be changed while it may have arrived')
    )
  }
  const question = () => visible('.van-dialog__cancel + .van-dialog__confirm')[0]

  /** Two quick taps on the form's button; the answer comes after `meanwhile`. */
  async function send(
    reply: Responder,
    { meanwhile = async () => {}, on = 'good' as Line } = {},
  ): Promise<Fault[]> {
    let decide = () => {}
    const decided = new Promise<void>((resolve) => (decide = resolve))
    submitted = (request) => decided.then(() => reply(request))
    const requests: Promise<string[]>[] = []
    tries.push(requests)
    line = on
    await tapTwice(visible('footer button', frame()).at(-1)!)
    const asked = () => question()?.closest<HTMLElement>('.van-dialog')?.innerText
    await within(6, () => requests.length || asked())
    const said = visible('.van-dialog, .van-toast').map(({ innerText }) => innerText)
    if (asked()) {
      await tapTwice(question())
      await within(6, () => requests.length)
    }
    line = 'good'
    for (const come of late.splice(0)) come()
    await meanwhile()
    decide()
    await rest()
    const [first] = await Promise.all(tries[0])
    const [sent, ...more] = (await Promise.all(requests)).filter(([path]) => path === first?.[0])
    // Only a report from a place is about that moment.
    const timeless = (fields: string[]) =>
      place() ? fields : fields.map((field) => field.replace(/\d{4}-\d\d-\d\d \d\d:\d\d:\d\d/g, 'now'))
    return [
      !sent && `isn't sent: ${said.join()}`,
      sent && difference('sends', timeless(sent), timeless(first)),
      question() && 'asks about a second tap',
      more.some((other) => other.join() === sent.join()) && 'is sent twice',
    ]
  }
  /** Taps the form's button while it may have arrived, and answers the question. */
  async function decide(answer?: '再次提交' | '修改内容'): Promise<Fault[]> {
    await acknowledge()
    await tapTwice(visible('footer button', frame()).at(-1)!)
    await within(60, question)
    const asks = question()?.closest<HTMLElement>('.van-dialog')?.innerText.includes('可能已经送达')
    if (answer) tap(answer)
    else closeTop()
    await rest()
    return [!asks && 'is sent again without a question']
  }
  /** Goes back to the list of what waits. */
  async function leave() {
    while (shownVisit()?.name !== 'waiting') {
      router.back()
      await historySettled
      await flushTasks()
    }
  }
  async function restart() {
    dropScreens()
    readDrafts()
    await router.replace({ path: '/waiting', force: true })
    await rest()
  }
  /** Goes on from the list of what waits. */
  async function openFromList(): Promise<Fault[]> {
    await rest()
    const entries = visible('article')
    tap('继续', entries[0])
    await rest()
    // A change of a listed row is opened over that row, as it is listed now.
    if (draft.opened.name !== name) await openForm().then(rest)
    const isLost = router.currentRoute.value.name !== name || visible('.failure').length > 0
    await retypeSecrets()
    return [
      entries.length !== 1 && `stands ${entries.length} times among what waits`,
      isLost && "isn't reached from its record",
      different(),
    ]
  }
  /** Its user reads why it was refused. */
  async function acknowledge() {
    visible('.van-dialog__confirm')[0]?.click()
    await rest()
  }
  /** Replaces all photos of a report that has a place. */
  async function photographAnew() {
    const photos = () => visible('.photo-grid [aria-label^=删除]', form())
    if (!place() || !photos().length) return false
    await acknowledge()
    while (photos().length) {
      photos()[0].click()
      await rest()
      tap('确认')
      await rest()
    }
    for (const grid of visible('.photo-grid', form())) await fillIn(grid.parentElement!, rest, filling)
    // Other photos are sent from now on.
    tries.length = 0
    filledIn = shown()
    return true
  }
  /** What the last try has sent */
  const lastSent = async () => (await Promise.all(tries.at(-1)!)).at(-1) ?? []

  const steps: Record<string, () => Promise<Fault[]>> = {
    async 'filled in'() {
      const problem = await fillIn(form(), rest, filling).then(
        () => '',
        (reason: Error) => reason.message,
      )
      filledIn = shown()
      const unkept: unknown[] = []
      JSON.stringify(draft.fields, (key, value) => {
        if (isSecret(key)) unkept.push(value)
        return value
      })
      secrets = [...inputs().entries()]
        .map(([place, { value }]): [number, string] => [place, value])
        .filter(([, text]) => unkept.includes(text))
      return [problem, Object.keys(draft.fields).length > 0 && !typed().length && 'takes no input']
    },
    'refused while nothing else is in reach': async () => [
      ...(await send(refusing, { on: 'dead' })),
      different(),
    ],
    async 'opened anew after that'() {
      await leave()
      await openForm().then(rest)
      return [draft.task ? different() : stillTyped()]
    },
    'opened from the list': () => leave().then(openFromList),
    async 'opened from the list a day later, and sent from elsewhere'() {
      vi.setSystemTime(Date.now() + 24 * 60 * 60_000)
      // Its user is signed in again.
      store('chaoshi', String(Date.now()))
      return [...(await leave().then(openFromList)), ...(await send(refusing, { on: 'slow' }))]
    },
    async 'photographed elsewhere after that'() {
      const before = place()?.at
      if (!(await photographAnew())) return []
      const isOld = before !== undefined && place().at === before
      return [...(await send(refusing)), isOld && 'keeps the place of the photo that is gone']
    },
    async 'sent after a colleague has changed the record'() {
      const own = textsIn([...inputIn(draft)].map((path) => baseOf(draft.fields)[path]))
      const old = textsIn(draft.base).filter((text) => !own.some((one) => one.includes(text)))
      if (!filling?.changes || !old.length) return []
      changed = changedBy(old)
      // It is opened from a detail or a list that hasn't been read again.
      await leave()
      await openForm().then(rest)
      await retypeSecrets()
      await send(refusing)
      const sent = (await lastSent()).join()
      const isOld = (text: string) => sent.replaceAll(`${text}改`, '').includes(text)
      changed = (json) => json
      await acknowledge()
      await leave()
      await openForm().then(rest)
      await retypeSecrets()
      return [
        !sent && "isn't sent",
        old.some(isOld) && `sends "${old.filter(isOld).join()}" again`,
        different(),
      ]
    },
    'left before its answer was lost': () => send(networkError, { meanwhile: leave }),
    async 'opened after a restart'() {
      const seen = await restart().then(openFromList)
      return [...seen, isFixed()]
    },
    'asked about, and left as it was': async () => [...(await decide()), isFixed(), different()],
    async 'changed instead'() {
      const seen = await decide('修改内容')
      await retypeSecrets()
      return [
        ...seen,
        !isFixed() && "can't be changed",
        different(),
        ...(await send(networkError)),
        isFixed(),
      ]
    },
    async 'sent again and accepted'() {
      const before = tries.length
      submitted = goodAnswer
      tries.push([])
      const seen = await decide('再次提交')
      const left = waitingDrafts().find(({ id }) => id === draft.id)
      const [first, sent] = await Promise.all([tries[before - 1][0], tries[before][0]])
      return [
        ...seen,
        sent ? difference('sends', sent, first) : "isn't sent again",
        left && `still waits: ${left.waits}`,
      ]
    },
  }
  for (const [when, step] of Object.entries(steps)) {
    const seen = await step()
    yield [when, seen]
    if (seen.some(Boolean)) return
  }
}
