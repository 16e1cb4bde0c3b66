/**
 * Plays the weather pictures of a day, and holds the time range that was chosen for them. A picture's address follows
 * from its time, so playing makes no service requests.
 *
 * The playhead counts steps since midnight: six minutes each for the radar, an hour for all others.
 */
import dayjs, { type Dayjs } from 'dayjs'
import { reactive } from 'vue'
import { day, dateTime } from '@/app/services/dates'
import { toast } from '@/app/services/feedback'
import type { Reading } from '@/components/loading/reading'
import type { Scale } from './scales'

/** The time range of the available pictures, and for the radar where playing begins */
export interface Range {
  startTime: string
  endTime: string
  beforeOneHour?: string
}

interface Options {
  /** Minutes from picture to picture; without them there is nothing to play, only a range to choose */
  minutes?: 6 | 60
  scale?: Scale
  /** What is shown of the chosen time, whose failure the slider tells */
  reading?: Reading<unknown>
  /** Shows the picture of a time. */
  show?(at: Dayjs): void
  /** Called with a chosen range. */
  choose?(startTime: string, endTime: string): void
}

export type Playback = ReturnType<typeof createPlayback>

const noStart = '开始时间'
const noEnd = '结束时间'
const normalPace = 1000

export function createPlayback({ minutes, scale, reading, show, choose }: Options) {
  const state = reactive({
    playable: Boolean(minutes),
    scale,
    start: noStart,
    end: noEnd,
    /** The time of the picture that is shown */
    now: '',
    step: 0,
    steps: 100,
    playing: false,
    /** Milliseconds a step takes */
    pace: normalPace,
  })
  let range: Range = { startTime: '', endTime: '' }
  const chosen: { start?: string; end?: string } = {}
  let startStep = 0
  /** The playhead is at the picture that the layer opened with, not where playing begins. */
  let parked = false
  let timer: ReturnType<typeof setInterval> | undefined

  const stepsBetween = (from: string, to: string) => dayjs(to).diff(from, 'second') / 60 / minutes!
  const stepOf = (time: string) => (minutes === 6 ? stepsBetween(day(time), time) : dayjs(time).hour())
  const clamp = (step: number) => Math.min(Math.max(step, 0), state.steps)
  function setStartStep(step: number) {
    state.step = startStep = clamp(step)
    parked = false
  }

  /** Moves the playhead, and shows the last picture taken up to that time. */
  function seek(step: number) {
    parked = false
    state.step = clamp(step)
    const midnight = dayjs(state.start === noStart ? undefined : state.start).startOf('day')
    state.now = dateTime(midnight.add(Math.floor(state.step * minutes!), 'minute'))
    show?.(midnight.add(Math.floor(state.step) * minutes!, 'minute'))
  }

  /** The last step that is played. Hours end with the one before the newest. */
  function lastStep() {
    if (minutes === 6) return chosen.end ? stepOf(chosen.end) : stepsBetween(range.startTime, range.endTime)
    const end = chosen.end ?? range.endTime
    return end ? stepOf(end) - 1 : -1
  }

  function tick() {
    if (state.start === noStart || state.end === noEnd) {
      toast.fail('请选择同一天时间')
      return pause()
    }
    if (state.step >= state.steps) return pause()
    const end = lastStep()
    if (state.step < end) return seek(Math.min(state.step + normalPace / state.pace, end))
    pause()
    if (minutes !== 6) return
    state.pace = normalPace
    seek(startStep)
  }

  function play() {
    if (parked) seek(startStep)
    clearInterval(timer)
    timer = setInterval(tick, 1000)
    state.playing = true
  }
  function pause() {
    clearInterval(timer)
    state.playing = false
  }
  function changePace(pace: number) {
    pause()
    state.pace = pace
  }

  return {
    state,
    reading,
    /** Sets the available range and moves the playhead to where playing begins. */
    load(found: Range) {
      range = found
      const { startTime, beforeOneHour = startTime } = found
      state.steps = minutes === 6 ? stepsBetween(startTime, `${day()} 23:59:59`) : 24
      setStartStep(minutes === 6 ? stepsBetween(startTime, beforeOneHour) : stepOf(startTime))
    },
    /** Puts the playhead at the picture that is already shown, until playing begins. */
    parkAt(time: string) {
      Object.assign(state, { now: time, step: clamp(stepOf(time)) })
      parked = true
    },
    setRangeLabels(start: string, end: string) {
      Object.assign(state, { start, end })
    },

    toggle: () => (state.playing ? pause() : play()),
    stop() {
      pause()
      parked = false
      Object.assign(state, { step: 0, pace: normalPace })
    },
    faster: () => changePace(Math.max(125, state.pace / 2)),
    slower: () => changePace(Math.min(8000, state.pace * 2)),

    /** Dragging moves the playhead; after `drop`, playing continues from there. */
    drag(step: number) {
      clearInterval(timer)
      seek(step)
    },
    drop() {
      if (state.playing) play()
    },

    chooseStart(time: string) {
      chosen.start = state.start = time
      if (minutes) setStartStep(stepOf(time))
    },
    chooseEnd(time: string) {
      chosen.end = state.end = time
      const { start } = state
      if (!minutes) {
        if (chosen.start) choose?.(start, time)
        else toast.fail('请先选择开始时间')
      } else if (day(start) === day(time) && start <= time) {
        setStartStep(stepOf(start))
      } else {
        toast.fail(day(start) === day(time) ? '时间比较' : '请选择同一天时间')
        chosen.start = chosen.end = undefined
        Object.assign(state, { start: noStart, end: noEnd })
      }
    },
  }
}

export const speedText = (pace: number) =>
  pace <= normalPace ? `×${normalPace / pace}` : `/${pace / normalPace}`
