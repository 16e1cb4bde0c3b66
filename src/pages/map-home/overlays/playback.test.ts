/*
 * Plays the weather pictures under a fake clock that stands at 15:20 on 1 May 2024. Some tests go
 * through a weather layer with prepared answers and read the picture addresses that reach the map;
 * others create a bare player and record the times it shows. At normal pace one second is one
 * step, so advancing the clock by seconds counts steps. The last tests cover the temperature scale
 * and the icons.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { toast } from '@/app/services/feedback'
import { answering } from '@/testing'
import { getTqyjPic, skyIcon } from './icons'
import { createPlayback, speedText, type Playback } from './playback'
import { temperature } from './scales'
import { openStage, type View } from './stage'
import { showGales, showRadar, showTemperature } from './weather'

const addresses: string[] = []
/**
 * The only part of a map these layers need here: a picture that notes each address it is given.
 */
const map = { addPicture: () => ({ setAddress: (address: string) => addresses.push(address), remove() {} }) }

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2024-05-01T15:20:00') })
  // Emptied in place, because the fake map writes to this same array.
  addresses.length = 0
})

async function loaded(show: typeof showRadar) {
  const view: View = {}
  await show(openStage(map as never, view))
  return view.playback!
}
/**
 * The async variant also lets promises settle between timers, which the awaited answers need.
 */
const seconds = (count: number) => vi.advanceTimersByTimeAsync(count * 1000)
/**
 * The rows are alike on purpose: only their number and the newest time matter.
 */
const times = (length: number) => ({ code: 0, result: Array(length).fill({ create_time: '202405011230' }) })

// Steps are six minutes from midnight, so 12:30 is step 750 / 6 = 125. With 12 pictures the hour
// ends there; with 3 it ends one step earlier, at 12:24. Both begin an hour before: 11:30 is step
// 115, 11:24 is step 114.
test.each([
  [12, 115, '12:30:00'],
  [3, 114, '12:24:00'],
])('of %i radar pictures the last hour is played, then it begins anew', async (length, step, end) => {
  answering('getRadarNewTime', times(length))
  const playback = await loaded(showRadar)
  const { state } = playback
  expect([state.start, state.end, state.step]).toEqual(['2024-05-01 00:00:00', `2024-05-01 ${end}`, 125])
  expect(addresses.at(-1)).toContain(
    '/static1/radar/20240501/RADAR_202405011230_0.png&transfer_oss=1&disk_path=',
  )
  playback.toggle()
  // An hour has ten steps of six minutes, so after ten seconds the end is showing and the player
  // still runs.
  await seconds(10)
  expect([state.now, state.playing]).toEqual([`2024-05-01 ${end}`, true])
  // The eleventh second goes back to the beginning of the hour and stops.
  await seconds(1)
  expect([state.step, state.now.slice(11), state.playing]).toEqual([step, end.replace('12', '11'), false])
  // Turns the end into the hour before, without colons and seconds: "12:30:00" becomes "1130".
  expect(addresses.at(-1)).toContain(`RADAR_20240501${end.replace('12', '11').replace(/:|00$/g, '')}_0.png`)
})

test('hours are played up to the one before the newest, at any speed', async () => {
  answering('getNewGaowen', {
    code: 0,
    result: [
      { create_time: '2024-05-01 15:00:00', pic_path: '/gwPics/newest.png' },
      { create_time: '2024-05-01 13:00:00', pic_path: '/gwPics/shown.png' },
    ],
  })
  answering('getTuliRangeGaowen', { code: 0, result: [{ min_val: 10, max_val: 32 }] })
  const playback = await loaded(showTemperature)
  expect(addresses).toEqual([expect.stringContaining('/qxzData/gwPics/shown.png')])
  expect(playback.state).toMatchObject({ now: '2024-05-01 13:00:00', step: 13 })
  // The marks run from 8 to 34 for values of 10 to 32, which makes 13 colours of two degrees each.
  expect(playback.state.scale?.colours).toHaveLength(13)
  // At normal speed 14 hours take 14 ticks. Three presses give ×8, and 14 / 8 is rounded up to 2
  // ticks, with the last one stopping at 14:00 instead of overshooting.
  for (const [faster, ticks] of [
    [0, 14],
    [3, 2],
  ]) {
    // prettier-ignore
    playback.stop()
    for (let i = 0; i < faster; i++) playback.faster()
    playback.toggle()
    await seconds(1)
    // The first tick shows 01:00, so playing begins at midnight and not at the picture shown on
    // loading.
    if (!faster) expect(addresses.at(-1)).toContain('/qxzData/gwPics/2024/202405/20240501/2024050101.png')
    expect((await fetch(addresses.at(-1)!)).status).toBe(200)
    await seconds(ticks - 1)
    expect([playback.state.now, playback.state.playing]).toEqual(['2024-05-01 14:00:00', true])
    // One more second is needed to stop, as the end itself is still shown while playing.
    await seconds(1)
    expect(playback.state.playing).toBe(false)
  }
})

test('without pictures there is a slider that cannot play, and slow steps show the last picture there is', async () => {
  answering('getNewGaowen', { code: 500 })
  const empty = await loaded(showGales)
  empty.toggle()
  await seconds(1)
  expect([empty.state.playing, addresses]).toEqual([false, []])

  answering('getRadarNewTime', times(12))
  const playback = await loaded(showRadar)
  // Half pace moves three minutes a second: 11:30 becomes 11:33. No picture exists for that time,
  // so the one of 11:30 is shown.
  playback.slower()
  playback.toggle()
  await seconds(1)
  expect(playback.state.now).toBe('2024-05-01 11:33:00')
  expect(addresses.at(-1)).toContain('RADAR_202405011130_0.png')
})

test('speeds and their names', () => {
  const playback = createPlayback({ minutes: 6 })
  const press = (key: 'faster' | 'slower') => {
    playback[key]()
    return speedText(playback.state.pace)
  }
  // The fourth press changes nothing: ×8 is the limit.
  expect(Array.from({ length: 4 }, () => press('faster'))).toEqual(['×2', '×4', '×8', '×8'])
  // Puts the pace back to normal; otherwise the first press of slower would give ×4, not /2.
  playback.stop()
  expect(Array.from({ length: 4 }, () => press('slower'))).toEqual(['/2', '/4', '/8', '/8'])
})

test('dragging moves the playhead, and playing continues from where it is dropped', async () => {
  const shown: string[] = []
  const playback = createPlayback({ minutes: 60, show: (at) => shown.push(at.format('HH')) })
  playback.load({ startTime: '2024-05-01 00:00:00', endTime: '2024-05-01 15:00:00' })
  playback.setRangeLabels('2024-05-01 00:00:00', '2024-05-01 15:00:00')
  playback.toggle()
  await seconds(1)
  playback.drag(9)
  // While the playhead is held, time passes without a step.
  await seconds(3)
  playback.drop()
  await seconds(1)
  playback.stop()
  await seconds(3)
  // 01 comes from playing, 09 from the drag and 10 from the second after the drop. The three
  // seconds after stop() add nothing.
  expect(shown).toEqual(['01', '09', '10'])
})

test.each<[string, (playback: Playback) => void, string]>([
  [
    'two days',
    (p) => {
      p.chooseStart('2024-05-01 10:00:00')
      p.chooseEnd('2024-05-02 09:00:00')
    },
    '请选择同一天时间',
  ],
  [
    'the wrong way round',
    (p) => {
      p.chooseStart('2024-05-01 10:00:00')
      p.chooseEnd('2024-05-01 09:00:00')
    },
    '时间比较',
  ],
  ['no start', (p) => p.chooseEnd('2024-05-01 09:00:00'), '请选择同一天时间'],
])('a range of %s is refused and forgotten', (_, choose, message) => {
  const fail = vi.spyOn(toast, 'fail')
  const playback = createPlayback({ minutes: 6 })
  choose(playback)
  expect(fail).toHaveBeenLastCalledWith(message)
  // The texts shown before a choice are back, so the refused times can't be combined with a later
  // one.
  expect([playback.state.start, playback.state.end]).toEqual(['开始时间', '结束时间'])
})

test('a chosen range is played to its end; warnings are asked for it', async () => {
  const shown: string[] = []
  const playback = createPlayback({ minutes: 6, show: (at) => shown.push(at.format('DD HH:mm')) })
  playback.load({
    startTime: '2024-05-01 00:00:00',
    endTime: '2024-05-01 12:30:00',
    beforeOneHour: '2024-05-01 11:30:00',
  })
  playback.chooseStart('2024-04-30 18:00:00')
  // Twelve minutes are two steps. The third second returns to the start, which gives the three
  // times expected below. The hour given to load() no longer counts.
  playback.chooseEnd('2024-04-30 18:12:00')
  playback.toggle()
  await seconds(3)
  expect(shown).toEqual(['30 18:06', '30 18:12', '30 18:00'])

  // The label counts as the chosen start, so choosing an end is enough to complete a range of one
  // step.
  playback.setRangeLabels('2024-05-01 00:00:00', '2024-05-01 09:00:00')
  playback.chooseEnd('2024-05-01 00:06:00')
  playback.toggle()
  await seconds(2)
  expect(shown.slice(3)).toEqual(['01 00:06', '01 00:00'])

  const choose = vi.fn()
  // With a `choose` callback the range is handed over instead of played, and it may span several
  // days.
  const warnings = createPlayback({ choose })
  warnings.chooseEnd('2024-05-01 09:00:00')
  expect(choose).not.toHaveBeenCalled()
  // The refused end was forgotten, so it has to be chosen again after the start.
  warnings.chooseStart('2024-04-28 00:00:00')
  warnings.chooseEnd('2024-05-01 09:00:00')
  expect(choose).toHaveBeenCalledWith('2024-04-28 00:00:00', '2024-05-01 09:00:00')
})

// Each row gives the lowest and highest value, the outer marks and the outer colours. Values
// wholly outside the scale still get a piece of its nearest end: -30 to -20 shows -15 to -10.
test.each([
  [10, 32, 8, 34, '#09DFF7', '#FFD800'],
  [-30, -20, -15, -10, '#6F37D6', '#6F37D6'],
  [39, 44, 37, 45, '#E80000', '#B90202'],
  [50, 60, 40, 45, '#B90202', '#B90202'],
])('the colours between %i and %i degrees', (lowest, highest, from, to, first, last) => {
  const { marks, colours } = temperature(lowest, highest)
  expect([marks[0], marks.at(-1), colours[0], colours.at(-1)]).toEqual([from, to, first, last])
  // Marks bound the colours on both sides, so there is one more of them.
  expect(marks).toHaveLength(colours.length + 1)
})

test('signs and skies', () => {
  expect(getTqyjPic('台风-白色')).toBeDefined()
  // toBe compares identity: the two warnings share one sign, not two that look alike.
  expect(getTqyjPic('暴雪-黄色')).toBe(getTqyjPic('道路结冰-黄色'))
  expect(getTqyjPic('大风-黄色')).toBe(getTqyjPic('大风-橙色'))
  expect(getTqyjPic('霜冻-蓝色')).toBeUndefined()
  expect(skyIcon('多云转晴')).toBe(skyIcon('晴'))
  expect(skyIcon('雷阵雨')).toBe(skyIcon('小雨'))
  // No known word is found in 霾, so it falls back to the cloudy icon.
  expect(skyIcon('霾')).toBe(skyIcon('多云'))
})
