/*
 * Finishes inspection tasks by attaching a test record, and lists and shows the finished ones.
 * Saving needs a task that already has the user as its tester, so one from the pool must be taken
 * first. Infrared and grounding tests share the save path and differ in the function that reads
 * the form; the detail views tell them apart by their fields. Verdicts and temperature differences
 * are calculated from the saved readings on each request.
 */
import type { Context } from 'hono'
import {
  endpoints,
  ok,
  paged,
  parseJson,
  photosIn,
  pictureUrl,
  refused,
  timeText,
  type Fields,
  type Services,
  type World,
} from '../../kit'
import { addDictionary } from '../common/dictionary'
import {
  concerns,
  designValue,
  kindNames,
  overheating,
  plansOf,
  resultNames,
  resultOf,
  sites,
  type GroundTest,
  type InfraredTest,
  type Kind,
  type Task,
} from './state'
import { groundTestIn, isAt, noteOrigin, resistances } from './rows'

/**
 * A task whose record is certain to exist, so sorting and rows can use it without checking again.
 */
type Done = Task & Required<Pick<Task, 'record'>>

/**
 * The keys are the exact sort texts of the app. Undefined is part of the type so that an unknown
 * text has to be handled, which getRecordList does with a refusal.
 */
const orders: Record<string, ((a: Done, b: Done) => number) | undefined> = {
  'a.check_time desc': (a, b) => b.record.at.localeCompare(a.record.at),
  'a.check_time asc': (a, b) => a.record.at.localeCompare(b.record.at),
  'towerInfo.GTPLXH asc': (a, b) => a.tower.index - b.tower.index,
  'towerInfo.GTPLXH desc': (a, b) => b.tower.index - a.tower.index,
}

/**
 * Temperatures stay as the texts that were typed and become numbers only in overheating. The rows
 * arrive as JSON inside one field.
 */
const infraredTestIn = (fields: Fields, photos: string[]): InfraredTest => ({
  at: timeText(),
  summary: fields.remark,
  photos,
  ambient: fields.ambientTemperature,
  readings: (parseJson<Fields[]>(fields.recordList) ?? []).map((row) => ({
    site: row.detectionSite,
    linker: row.linkerTemperature,
    line: row.lineTemperature,
  })),
})

const recordRow = ({ id, plan, tower, tester, record }: Done) => ({
  id,
  planType: plan.kind,
  planTypeName: kindNames[plan.kind],
  lineName: plan.line.fullName,
  startTowerName: tower.number,
  checkResultName: resultNames[resultOf(record)],
  checkUserName: tester?.name,
  checkTime: record.at,
})

const files = (c: Context, keys: string[]) => keys.map((key) => ({ filePath: pictureUrl(c, key) }))

/** The records with which tasks are finished */
export function records(services: Services, world: World) {
  const { post } = endpoints(services, '/mobileBackstage')
  const tasks = () => plansOf(world).flatMap((plan) => plan.tasks)
  // The type guard lets the compiler treat the result as Done, which a plain filter on record
  // would not promise.
  const done = () => tasks().filter((task): task is Done => Boolean(task.record))
  addDictionary(services, '10086', sites)

  const save = (
    path: string,
    kind: Kind,
    testIn: (fields: Fields, photos: string[]) => GroundTest | InfraredTest,
  ) =>
    post(`${path}/saveRecord`, (fields, user) => {
      // Task, plan and kind must all agree, so a grounding form can't be saved on an infrared
      // task.
      const task = tasks().find(
        ({ id, plan }) => id === fields.taskId && plan.id === fields.planId && plan.kind === kind,
      )
      if (!task) return refused('任务不存在')
      // This also refuses tasks still in the pool, whose tester is null.
      if (task.tester !== user) return refused('该任务不属于当前用户')
      if (task.record) return refused('该任务已完成')
      // Setting the record is what completes the task: it leaves the open lists, counts towards
      // its plan's completeTotal and appears in getRecordList. The check above keeps a first
      // record from being replaced.
      task.record = testIn(fields, photosIn(fields.fileList, 'file_path'))
      // Defects found during the test get this task as their source, under type '4'.
      noteOrigin(world, fields.defectIds, '4', task.id)
      return ok(null, { msg: '保存成功' })
    })
  save('appInfraredRecord', '1', infraredTestIn)
  save('appGroundRecord', '2', groundTestIn)

  post('appCheckTask/getRecordList', (fields, user) => {
    const found = done().filter((task) => {
      const { line, kind } = task.plan
      // Only the day is compared with the period. With the time attached, a record from the last
      // day would sort after endTime and be left out.
      const day = task.record.at.slice(0, 10)
      return (
        concerns(user, task.plan) &&
        isAt(task, fields) &&
        (!fields.dataRange || (line.operator === line.city.name) === (fields.dataRange === '1')) &&
        (!fields.ssds || line.city.id === fields.ssds) &&
        (!fields.companyId || line.county.id === fields.companyId) &&
        (!fields.planType || kind === fields.planType) &&
        (!fields.startTime || day >= fields.startTime) &&
        (!fields.endTime || day <= fields.endTime)
      )
    })
    return orders[fields.sort]
      ? paged(found.sort(orders[fields.sort]), fields, recordRow)
      : refused('排序方式不正确')
  })

  post('appGroundRecord/getGroundRecordInfo', ({ taskId }, _user, c) => {
    const task = done().find(({ id }) => id === taskId)
    // Only grounding tests have ohms; an infrared task with the same id is answered as not found.
    if (!task || !('ohms' in task.record)) return refused('检测记录不存在')
    const { lineName, startTowerName, checkUserName, checkResultName } = recordRow(task)
    return ok({
      lineName,
      towerName: startTowerName,
      userName: checkUserName,
      checkResultName,
      resistValue: designValue,
      remark: task.record.summary,
      ...resistances(task.record),
      ydxjAppCheckGroundFlieList: files(c, task.record.photos),
    })
  })

  post('appInfraredRecord/getInfraredRecordInfo', ({ taskId }, _user, c) => {
    const task = done().find(({ id }) => id === taskId)
    const test = task?.record
    // The counterpart for infrared tests, recognised by their readings.
    if (!test || !('readings' in test)) return refused('检测记录不存在')
    // With air at 20, the conductor at 30 and the connector at 42, a row shows '12.0' degrees and
    // '54.5%', which is 12 of the connector's rise of 22. More than 10 degrees in one reading
    // makes the whole test abnormal.
    return ok({
      ...recordRow(task),
      remarks: test.summary,
      ydxjAppCheckInfraredFlieList: files(c, test.photos),
      recordList: test.readings.map((reading) => ({
        detectionSite: reading.site,
        ambientTemperature: test.ambient,
        lineTemperature: reading.line,
        linkerTemperature: reading.linker,
        temperatureDifference: overheating(test, reading).degrees.toFixed(1),
        relativeTemperatureDifference: `${overheating(test, reading).percent.toFixed(1)}%`,
      })),
    })
  })
}
