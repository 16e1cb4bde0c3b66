/*
 * Takes in what a watcher reports from the site and serves the reports back, as a filtered page or
 * one by one. Records are stored inside their watch in the world's shared state, so a read first
 * flattens the watches into records that carry their watch along, and the row builder takes line,
 * type and team from there. Saving checks the task, the user and the period in turn before it
 * changes that state.
 */
import {
  endpoints,
  ok,
  paged,
  photosIn,
  pictureUrl,
  refused,
  timeText,
  type Services,
  type World,
} from '../../kit'
import { statusOf, watchesOf, watchTypes, type Watch, type WatchRecord } from './state'
import { watchFilter, fullNameOf } from './search'

type Filed = WatchRecord & { watch: Watch }

const filedFor = (watches: Watch[]): Filed[] =>
  watches.flatMap((watch) => watch.records.map((record) => ({ ...record, watch })))

const recordRow = ({ id, watch, person, at }: Filed) => ({
  id,
  lineName: watch.line.fullName,
  taskType: watchTypes[watch.type],
  companyName: watch.line.city.name,
  deptName: fullNameOf(watch.team),
  userName: person.name,
  recordTime: at,
})

/** What watchers report from the site. */
export function records(services: Services, world: World) {
  const { post } = endpoints(services, '/mobileBackstage/appKeepWatchRecord')

  post('saveKeepWatchRecord', ({ taskId, dayId, address = '', recordExplain = '', fileList }, user) => {
    const watch = watchesOf(world).find(({ id }) => id === taskId)
    // The dash after the watch id keeps W1 from matching a day of W12.
    if (!watch || !dayId?.startsWith(`${watch.id}-`)) return refused('蹲守任务不存在')
    if (!watch.persons.includes(user)) return refused('您不是该任务的蹲守人员')
    if (statusOf(watch) !== '2') return refused('任务不在蹲守周期内')
    // Goes to the front, because a watch keeps its records latest first.
    watch.records.unshift({
      id: world.newId('WR'),
      person: user,
      at: timeText(),
      address,
      explanation: recordExplain,
      photos: photosIn(fileList, 'filePath'),
    })
    return ok()
  })

  post('getRecordList', (fields, user) => {
    const { startDate, endDate } = fields
    // The end date is compared with the day part of the time alone. A full time sorts after its
    // own bare date, so records from the last day would otherwise drop out.
    const filed = filedFor(watchesOf(world).filter(watchFilter(fields, user)))
      .filter(({ at }) => (!startDate || at >= startDate) && (!endDate || at.slice(0, 10) <= endDate))
      .sort((a, b) => b.at.localeCompare(a.at))
    return paged(filed, fields, recordRow)
  })

  post('getRecordInfo', ({ recordId }, _user, c) => {
    const record = filedFor(watchesOf(world)).find(({ id }) => id === recordId)
    if (!record) return refused('蹲守记录不存在')
    return ok({
      ...recordRow(record),
      address: record.address,
      taskExplain: record.watch.explanation,
      recordExplain: record.explanation,
      ydxjAppKeepWatchFlieList: record.photos.map((key) => ({ filePath: pictureUrl(c, key) })),
    })
  })
}
