/** The loads as the services report them: of a line, of a dense channel, of the units and of the whole grid. */
import { endpoints, okResult, ok, paged, timeText, type Services, type World } from '../../kit'
import { province, type Line } from '../../province'
import { channels } from '../channels/state'
import { byVoltage, ratedPower, running, sum } from './state'
import { dayLength, feeders, dayFactor, lastRecord, loadsOf, peakHour, quarter } from './loads'

/**
 * In milliseconds and local time, since setHours returns the changed time as a number.
 */
const midnight = () => new Date().setHours(0, 0, 0, 0)

/**
 * Both ends are included, hence the + 1: from 0 to three quarters gives four times.
 */
const steps = (first: number, last: number, step = quarter) =>
  Array.from({ length: (last - first) / step + 1 }, (_, index) => first + index * step)

/**
 * The list must not be empty, because reduce has no start value and would throw. On a tie the
 * earlier time wins, as only a greater value replaces the best.
 */
const highest = (times: number[], of: (at: number) => number) =>
  times.map((at) => ({ at, value: of(at) })).reduce((best, one) => (one.value > best.value ? one : best))

/** 0 overloaded, 1 heavily loaded, 2 normal */
function stateOf(rate: number) {
  // The limits belong to the higher state: 100 is overloaded, 80 heavily loaded, 79.9 normal.
  if (rate >= 100) return 0
  return rate >= 80 ? 1 : 2
}

const ofUnit = (name = '') => running.filter(({ city }) => !name || city.name === name)

export function flow(services: Services, world: World) {
  const platform = endpoints(services, '/kavoSdgz')
  const overview = endpoints(services, '/kavoIndex/index/secondfloor')

  // By `pmsLineId` the present load, by `id` the curve of the last day
  endpoints(services, '/kavoSdgk').open.get('line/getLineFlow', ({ pmsLineId, id }) => {
    // When both ids are sent, pmsLineId decides the line and also the kind of answer.
    const line = running.find((one) => one.id === (pmsLineId ?? id))
    if (!line) return okResult({})
    const { powerOf, rateOf, shareOf } = loadsOf(world)
    if (pmsLineId) return okResult({ info: { I_P: powerOf([line]), LOAD_RATE: shareOf(line) } })
    // Reaches back one full day from the last record, with both ends included, so the same time of
    // day appears first and last.
    const times = steps(lastRecord() - dayLength, lastRecord())
    const chartMap = {
      time: times.map((at) => timeText(0, at)),
      p: times.map((at) => powerOf([line], at)),
      rate: times.map((at) => rateOf(line, at)),
    }
    return okResult({ chartMap })
  })

  platform.get('holographic/running/voltSelect', ({ ywdw }) =>
    byVoltage(ofUnit(ywdw)).map(({ name, code }) => ({ name, code })),
  )

  // The filters are taken out here, and whatever else was sent goes on to the paging.
  platform.get('holographic/running/list', ({ name = '', ywdwmc, dydjs, loadRate, ...page }) => {
    const { powerOf, rateOf } = loadsOf(world)
    const row = (line: Line) => ({
      name: line.fullName,
      pmsLineId: line.id,
      iP: powerOf([line]),
      ih: ratedPower(line),
      loadRate: rateOf(line),
      loadStatus: stateOf(rateOf(line)),
      createDate: timeText(0, lastRecord()),
    })
    // loadRate arrives as text, so '0' is truthy and does filter for overloaded lines; only a
    // missing or empty value turns the filter off.
    const lines = ofUnit(ywdwmc).filter(
      (line) =>
        line.fullName.includes(name) &&
        (!dydjs || line.voltage.code === dydjs) &&
        (!loadRate || stateOf(rateOf(line)) === Number(loadRate)),
    )
    return paged(lines, page, row)
  })

  overview.get('electrictide', () => {
    const { powerOf } = loadsOf(world)
    const total = (at: number) => powerOf(feeders, at)
    const today = steps(midnight(), lastRecord())
    // Stops one quarter before midnight so that midnight is not counted on both days.
    const yesterday = steps(midnight() - dayLength, midnight() - quarter)
    // One moment for each of the 1500 days before today, moved from midnight to the peak hour.
    const evenings = steps(midnight() - 1500 * dayLength, midnight() - dayLength, dayLength).map(
      (at) => at + peakHour * 4 * quarter,
    )
    // Compares the days by their factor alone and keeps the best one, so the total over all
    // feeders is worked out for one past moment instead of up to 1500. An empty list must stay
    // empty here, as on New Year's Day, since highest would throw.
    const peakAmong = (days: number[]) => (days.length ? [highest(days, dayFactor).at] : [])
    const newYear = new Date(new Date().getFullYear(), 0).getTime()
    // Past days enter with their single best moment, today with all its records. The list for all
    // time is built on this one, so its maximum is never below the year's, nor the year's below
    // today's.
    const year = [...peakAmong(evenings.filter((at) => at > newYear)), ...today]
    const maximum = (times: number[]) => {
      const { at, value } = highest(times, total)
      return { FH: value, date: timeText(0, at) }
    }
    // The axis comes from yesterday because that day is complete; today's curve ends at the last
    // record and may be shorter.
    return ok({
      xAxis: yesterday.map((at) => timeText(0, at).slice(11, 16)),
      sumLoad: today.map(total),
      lastSumLoad: yesterday.map(total),
      latelyFh: powerOf(feeders),
      areaLoad: province.cities.map((city) => ({
        area: city.name,
        officePmsId: city.pmsId,
        FH: powerOf(feeders.filter((line) => line.city === city)),
      })),
      maximumLoad: {
        maximumLoadToday: maximum(today),
        maximumLoadYear: maximum(year),
        maximumLoadHis: maximum([...peakAmong(evenings), ...year]),
      },
    })
  })

  overview.get('electrictideChannel', () => {
    const { powerOf } = loadsOf(world)
    const rated = channels.map(({ lines }) => sum(lines.map(ratedPower)))
    const measured = channels.map(({ lines }) => Math.round(powerOf(lines)))
    // A percentage with one decimal: 450 of 800 gives 562.5, rounded to 563, so 56.3.
    const rates = measured.map((power, index) => Math.round((power / rated[index]) * 1000) / 10)
    // The average is taken over the channels' rates, so a small channel weighs as much as a large
    // one. The spare capacity is held at 0 when a channel carries more than its rating.
    return ok({
      rateAverage: Math.round((sum(rates) / rates.length) * 10) / 10,
      xAxis: channels.map(({ id, name }) => ({ id, name })),
      collect: {
        edCollecList: rated,
        ssCollectList: measured,
        czCollecList: measured.map((power, index) => Math.max(0, rated[index] - power)),
        rateCollecList: rates,
      },
    })
  })

  // A channel is named by its index.
  platform.get('index/secondfloor/getChannelLineInfo', ({ mjtdId }) => {
    // An index that is missing, unreadable or out of range leads to no lines, and the answer then
    // consists of empty lists.
    const { lines = [] } = channels[Number(mjtdId)] ?? {}
    const { powerOf, rateOf } = loadsOf(world)
    // The highest load of each line since midnight. The time belongs to the first record that
    // reached it.
    const peaks = lines.map((line) => highest(steps(midnight(), lastRecord()), (at) => powerOf([line], at)))
    // All lists follow the order of the lines, so the same position means the same line
    // throughout. A peak of 0 is shown as an empty text.
    return ok({
      xAxis: lines.map(({ id, name }) => ({ lineId: id, lineName: name })),
      ed: lines.map(ratedPower),
      ss: lines.map((line) => Math.round(powerOf([line]))),
      rate: lines.map((line) => rateOf(line)),
      maxLoad: peaks.map(({ value }) => value || ''),
      time: peaks.map(({ at }) => timeText(0, at)),
    })
  })
}
