/**
 * Plays the weather pictures of a day, and holds the range that was chosen for them. Pictures are found by their time
 * alone, so playing asks the services nothing.
 *
 * The place in time is a number of steps since midnight: six minutes each for the radar, an hour for all others.
 */
import dayjs, { type Dayjs } from 'dayjs'
import { reactive } from 'vue'
import { day, dateTime } from '@/app/services/dates'
import { toast } from '@/app/services/feedback'
import type { Scale } from './scales'

/** The pictures that there are, and for the radar where playing begins */
export interface Range {
  startTime: string
  endTime: string
  beforeOneHour?: string
}

interface Options {
  /** Minutes from picture to picture; without them there is nothing to play, only a range to choose */
  minutes?: 6 | 60
  scale?: Scale
  /** Shows the picture of a time. */
  show?(at: Dayjs): void
  /** Takes over a chosen range. */
  choose?(startTime: string, endTime: string): void
}

export type Playback = ReturnType<typeof createPlayback>

const noStart = '开始时间'
const noEnd = '结束时间'
const normalPace = 1000

export function createPlayback({ minutes, scale, show, choose }: Options) {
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
  /** The place is at the picture that the layer opened with, not where playing begins. */
  let resting = false
  let timer: ReturnType<typeof setInterval> | undefined

  const stepsBetween = (from: string, to: string) => dayjs(to).diff(from, 'second') / 60 / minutes!
  const stepOf = (time: string) => (minutes === 6 ? stepsBetween(day(time), time) : dayjs(time).hour())
  const held = (step: number) => Math.min(Math.max(step, 0), state.steps)
  function begin(step: number) {
    state.step = startStep = held(step)
    resting = false
  }

  /** Shows the time of a place, and the last picture that was made until then. */
  function go(step: number) {
    resting = false
    state.step = held(step)
    const midnight = dayjs(state.start === noStart ? undefined : state.start).startOf('day')
    state.now = dateTime(midnight.add(Math.floor(state.step * minutes!), 'minute'))
    show?.(midnight.add(Math.floor(state.step) * minutes!, 'minute'))
  }

  /** The last step that is played. Hours end with the one before the newest. */
  function last() {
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
    const end = last()
    if (state.step < end) return go(Math.min(state.step + normalPace / state.pace, end))
    pause()
    if (minutes !== 6) return
    state.pace = normalPace
    go(startStep)
  }

  function play() {
    if (resting) go(startStep)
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
    /** Pictures have been found: the place goes to where playing begins. */
    load(found: Range) {
      range = found
      const { startTime, beforeOneHour = startTime } = found
      state.steps = minutes === 6 ? stepsBetween(startTime, `${day()} 23:59:59`) : 24
      begin(minutes === 6 ? stepsBetween(startTime, beforeOneHour) : stepOf(startTime))
    },
    /** The picture of this time is shown: the place stands there until playing begins. */
    rest(time: string) {
      Object.assign(state, { now: time, step: held(stepOf(time)) })
      resting = true
    },
    label(start: string, end: string) {
      Object.assign(state, { start, end })
    },

    toggle: () => (state.playing ? pause() : play()),
    stop() {
      pause()
      resting = false
      Object.assign(state, { step: 0, pace: normalPace })
    },
    faster: () => changePace(Math.max(125, state.pace / 2)),
    slower: () => changePace(Math.min(8000, state.pace * 2)),

    /** A finger moves the place; once it is lifted, playing goes on from there. */
    drag(step: number) {
      clearInterval(timer)
      go(step)
    },
    drop() {
      if (state.playing) play()
    },

    chooseStart(time: string) {
      chosen.start = state.start = time
      if (minutes) begin(stepOf(time))
    },
    chooseEnd(time: string) {
      chosen.end = state.end = time
      const { start } = chosen
      if (!minutes) {
        if (start) choose?.(start, time)
        else toast.fail('请先选择开始时间')
      } else if (start && day(start) === day(time) && start <= time) {
        begin(stepOf(start))
      } else {
        toast.fail(start && day(start) === day(time) ? '时间比较' : '请选择同一天时间')
        chosen.start = chosen.end = undefined
        Object.assign(state, { start: noStart, end: noEnd })
      }
    },
  }
}

export const speedText = (pace: number) =>
  pace <= normalPace ? `×${normalPace / pace}` : `/${pace / normalPace}`
