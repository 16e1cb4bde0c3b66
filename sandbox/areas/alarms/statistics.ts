/*
 * Counts the damage alarms by kind, city and state for charts. Each service first cuts the shared
 * alarm list to a range or a current period, then groups it with `byKind`, whose order gives the
 * series or the axis. Nothing is cached here, so handling an alarm changes the next answer.
 */
import { endpoints, ok, type Services, type World } from '../../kit'
import { province } from '../../province'
import { camerasOnline } from './cameras'
import { alarmsOf, damageKinds, isDamage, type Alarm } from './state'
import { between, inPeriod } from './times'

const recognisable = Object.entries(damageKinds)

/** The figures of the recognition, counted as its lists show them: fires and ice have screens of their own. */
export function statistics(services: Services, world: World) {
  const { get } = endpoints(services, '/kavoSdgz/alarm/algorithmwarn')
  const ofPeriod = (period: string) =>
    alarmsOf(world).filter((alarm) => isDamage(alarm) && inPeriod(alarm.at, period))
  // Kinds without alarms are dropped, so a group has at least one and can be divided by its size.
  // Alarms of fire and ice match no kind here and fall out, even if the caller didn't filter them.
  const byKind = (alarms: Alarm[]) =>
    recognisable
      .map(([code, name]) => ({ name, alarms: alarms.filter(({ kind }) => kind === code) }))
      .filter(({ alarms }) => alarms.length)

  endpoints(services, '/kavoIndex/index/firstfloor').get('bigdataapplication', () => {
    // Both lists of pictures hold the latest one of each camera.
    const cameras = camerasOnline()
    return ok({
      algorithmType: recognisable.length,
      todaySendPic: String(cameras.length),
      todayAlarm: ofPeriod('day').length,
      todayAlarmPic: cameras.length,
    })
  })

  // `zql` is the percentage of alarms not judged 误报: one false alarm among eight gives 7 / 8, or
  // 87.5, rounded to 88. Unhandled alarms count as correct.
  get('queryalgorithmCount', ({ beginTime, endTime }) =>
    ok(
      byKind(alarmsOf(world).filter(({ at }) => between(at, beginTime, endTime))).map(({ name, alarms }) => ({
        name,
        num: alarms.length,
        zql: Math.round((alarms.filter(({ state }) => state !== '4').length / alarms.length) * 100),
      })),
    ),
  )

  get('countalgorithmtypebyarea', ({ dataLimit }) => {
    const all = ofPeriod(dataLimit)
    // Cities without alarms keep a zero, because the position in each list must match the city
    // names on the x axis.
    const perCity = (alarms: Alarm[]) =>
      province.cities.map((city) => alarms.filter(({ device }) => device.line.city === city).length)
    if (!all.length) return ok('')
    return ok({
      xAxis: province.cities.map(({ name }) => name),
      yAxis: byKind(all).map(({ name, alarms }) => ({ name, list: perCity(alarms) })),
      warnSum: perCity(all),
    })
  })

  get('countalgorithmbystatus', ({ dataLimit }) => {
    const groups = byKind(ofPeriod(dataLimit))
    // Returns one number for each kind, in the order of `groups`. The four series below cover
    // states 1 to 6 without overlap, so for each kind they add up to `allWarnList`.
    const inStates = (...states: string[]) =>
      groups.map(({ alarms }) => alarms.filter(({ state }) => states.includes(state)).length)
    if (!groups.length) return ok('')
    return ok({
      xAxis: groups.map(({ name }) => name),
      yAxis: [
        { name: '未处理', nohandelList: inStates('1') },
        { name: '有隐患', hashiddenList: inStates('2', '3') },
        { name: '误报', falseAlarmList: inStates('4') },
        { name: '无隐患', nohiddenList: inStates('5', '6') },
      ],
      allWarnList: groups.map(({ alarms }) => alarms.length),
    })
  })
}
