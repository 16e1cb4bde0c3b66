/**
 * The trial of a form: it is looked at; filled in and sent by two quick taps; refused; left; opened anew, and twice from
 * the list of what isn't submitted, a day later; sent again and left before the answer is lost; opened after a restart;
 * sent after a colleague has changed the record; photographed anew, elsewhere; and accepted at last.
 *
 * Nothing is lost, doubled or stuck. Each try sends what the first one did, and nothing old that its user hasn't entered.
 */
import { onTestFinished, vi } from 'vitest'
import { hasInput, ownDrafts, readDrafts, waitingDrafts } from '@/app/services/drafts'
import { baseOf, inputIn } from '@/app/services/input'
import { store } from '@/app/services/local-storage'
import { dropScreens, shownVisit } from '@/app/services/page-life'
import type { Position } from '@/app/services/photos'
import { awaitsPicture } from '@/app/services/taken-pictures'
import { router } from '@/app/services/router'
import { isSecret } from '@/app/services/secrets'
import { camera, fieldsOf, goodAnswer, historySettled, networkError, open, sleep, tapTwice, visible } from '.'
import { fillIn, popups, tap, typeInto } from './filling-in'
import { flushTasks, screenOf, settle, start, timers, type Fault, type Responder, type Trial } from './stage'

const refusing = () => ({ code: 500, msg: '服务维护中' })

/** What a request carries, field by field. A file counts by its type: a signature is drawn anew for each try. */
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

/** Signs where there is a pad: a signature is never kept, and drawn anew for each try. */
function sign(form: HTMLElement) {
  for (const pad of visible('canvas[aria-label=签名区域]', form))
    for (const [type, at] of [
      ['pointerdown', 60],
      ['pointermove', 90],
      ['pointerup', 90],
    ] as const) {
      const { left, top } = pad.getBoundingClientRect()
      const [clientX, clientY] = [left + at, top + at]
      pad.dispatchEvent(new PointerEvent(type, { pointerId: 1, clientX, clientY, bubbles: true }))
    }
}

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

/** Waits a moment for something that takes no time on the application's clock. */
async function soon(condition: () => unknown) {
  for (let wait = 0; !condition() && wait < 100; wait++) await sleep(20)
}

function difference(does: string, now: string[], before: string[]) {
  const [added, lost] = [
    now.filter((one) => !before.includes(one)),
    before.filter((one) => !now.includes(one)),
  ]
  return now.join() !== before.join() && `${does} "${added.join(' ')}" in place of "${lost.join(' ')}"`
}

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
  /** Texts that a colleague has changed in all that is read */
  let changed = (json: string) => json
  const respond = async (request: Request) => {
    const isSending = ownDrafts().some(({ work }) => work.includes('sending'))
    if (!isSending || /receiveheart|vpnConnect/.test(request.url)) {
      const answer = await goodAnswer(request)
      return /json/.test(answer.headers.get('content-type') ?? '')
        ? new Response(changed(await answer.text()), answer)
        : answer
    }
    tries.at(-1)!.push(textOf(request))
    return submitted(request)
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
    await open(name, JSON.parse(changed(JSON.stringify({ query, record }))))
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
      if (input) typeInto(input, text)
      await flushTasks()
    }
  }
  const different = () => difference('shows', shown(), filledIn)
  const typed = () => filledIn.filter((one) => !blank.includes(one))
  const stillTyped = (): Fault =>
    shown().some((one) => typed().includes(one)) && 'shows what was typed for another'

  /** Two quick taps on the form's button; the answer comes after `meanwhile`. */
  async function send(reply: Responder, meanwhile = async () => {}): Promise<Fault[]> {
    let decide = () => {}
    const decided = new Promise<void>((resolve) => (decide = resolve))
    submitted = (request) => decided.then(() => reply(request))
    const mayHaveArrived = Boolean(shownVisit()?.draft?.tries.length)
    const requests: Promise<string[]>[] = []
    tries.push(requests)
    sign(frame())
    await tapTwice(visible('footer button', frame()).at(-1)!)
    const question = () => visible('.van-dialog__cancel + .van-dialog__confirm')[0]
    await soon(() => requests.length || question())
    const said = visible('.van-dialog, .van-toast').map(({ innerText }) => innerText)
    // A colleague's change is asked about after the form's own question.
    const asked = () => question()?.closest<HTMLElement>('.van-dialog')?.innerText
    for (let last = asked(); last && !requests.length; last = asked()) {
      await tapTwice(question())
      await soon(() => requests.length || (asked() ?? last) !== last)
    }
    await meanwhile()
    decide()
    await rest()
    const [first] = await Promise.all(tries[0])
    // Before a further try, some records are read: the one before may have arrived.
    const [sent, ...more] = (await Promise.all(requests)).filter(([path]) => path === first?.[0])
    // Only a report from a place is about that moment.
    const timeless = (fields: string[]) =>
      place() ? fields : fields.map((field) => field.replace(/\d{4}-\d\d-\d\d \d\d:\d\d:\d\d/g, 'now'))
    return [
      !sent && `isn't sent: ${said.join()}`,
      sent && difference('sends', timeless(sent), timeless(first)),
      question() && 'asks about a second tap',
      more.some((other) => other.join() === sent.join()) && 'is sent twice',
      mayHaveArrived && !said.join().includes('可能已经送达') && 'is sent again without a question',
    ]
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
  /** A form in a sheet has its record from the list that it is opened on. */
  const inSheet = filling?.opener !== undefined
  /** Goes on from the list of what waits. */
  async function openFromList(): Promise<Fault[]> {
    await rest()
    const entries = visible('article')
    tap('继续', entries[0])
    await rest()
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
    refused: async () => [...(await send(refusing)), different()],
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
      return [...(await leave().then(openFromList)), ...(await send(refusing))]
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
      if (!(inSheet || draft.replaces) || !old.length) return []
      changed = changedBy(old)
      if (inSheet) await leave().then(openForm).then(rest)
      await acknowledge()
      await send(refusing)
      const sent = (await lastSent()).join()
      const isOld = (text: string) => sent.replaceAll(`${text}改`, '').includes(text)
      changed = (json) => json
      await leave()
      await openForm().then(rest)
      return [
        !sent && "isn't sent",
        old.some(isOld) && `sends "${old.filter(isOld).join()}" again`,
        different(),
      ]
    },
    'left before its answer was lost': () => send(networkError, leave),
    'opened after a restart': () => restart().then(openFromList),
    async 'photographed anew after that'() {
      const before = JSON.stringify(place())
      if (!(await photographAnew()) || draft.task) return []
      const others = waitingDrafts().filter(({ id }) => id !== draft.id)
      const isKept = others.some(
        ({ fields }) => JSON.stringify((fields as { position: unknown }).position) === before,
      )
      return [!isKept && 'turns what may have arrived into another report']
    },
    async accepted() {
      const seen = await send(goodAnswer)
      const left = waitingDrafts().find(({ id }) => id === draft.id)
      return [...seen, left && `still waits: ${left.waits}`]
    },
  }
  for (const [when, step] of Object.entries(steps)) {
    const seen = await step()
    yield [when, seen]
    if (seen.some(Boolean)) return
  }
}
