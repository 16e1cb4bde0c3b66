/*
 * Answers the read requests for hidden dangers and changes nothing that is stored. The list
 * filters all dangers, sorts them and returns one page, while two shorter lookups find dangers by
 * tower or by the patrol that reported them. Requests about a single danger go through
 * dangerEndpoint, which finds it by dangerId and wraps the handler's result, so those handlers can
 * count on a danger. The detail request gathers the patrols, watch records, orders and vouchers
 * around it, and the smaller ones return parts of the same data.
 */
import type { Context } from 'hono'
import {
  endpoints,
  ok,
  paged,
  pictureUrl,
  refused,
  inUserCompany,
  type Services,
  type World,
} from '../../kit'
import { province } from '../../province'
import type { Person } from '../../province/types'
import { watchRecordsOfDanger } from '../keep-watch/state'
import { patrolsOf } from '../patrol/state'
import {
  dangerById,
  dangerGradeNames,
  dangersOf,
  dangerStatusNames,
  lineOfDanger,
  orderStatusNames,
  segmentsOf,
  threatens,
} from './state'
import type { Danger } from './types'
import { camerasNear, dangerTypes } from './library'
import { dangerRecord, escaped, filesAt, stepRecord, voucherRecord } from './records'

/** The endpoints that read hidden dangers: lists, one with all that belongs to it, and parts of one for the forms. */
export function queries(services: Services, world: World) {
  const { post } = endpoints(services, '/mobileBackstage/appHiddenDanger')

  // A parentId of "0" asks for the big types, another value for the small types under that big
  // type. An unknown parent gives an empty list, not a refusal.
  endpoints(services, '/mobileBackstage/common').post('dropdown/dangerLibrary', ({ parentId }) =>
    ok(
      parentId === '0'
        ? dangerTypes.map(({ id, name }) => ({ id, name }))
        : (dangerTypes.find(({ id }) => id === parentId)?.smallTypes ?? []),
    ),
  )

  post('getHiddenDangerList', (fields, user) => {
    const found = dangersOf(world).filter((danger) => {
      // Company, county, operator and team are judged by the line of the first segment, whereas
      // voltage, line and keyword may match on a segment further on. A danger that spans two lines
      // is thus found under both, but belongs to one team.
      const line = lineOfDanger(danger)
      const lines = segmentsOf(danger).map(({ line }) => line)
      const searchable = [danger.explanation, ...lines.map(({ fullName }) => fullName)]
      // Apart from the company and the status, which must match, a filter that is empty or absent
      // is skipped. A dataRange of "1" keeps lines operated by their own city, and another
      // non-empty value keeps the rest.
      return (
        inUserCompany(user, line) &&
        danger.status === fields.danger_status &&
        (!fields.ssds || line.city.id === fields.ssds) &&
        (!fields.company_id || line.county.id === fields.company_id) &&
        (!fields.dataRange || (line.operator === line.city.name) === (fields.dataRange === '1')) &&
        (!fields.voltage_id || lines.some(({ voltage }) => voltage.code === fields.voltage_id)) &&
        (!fields.line_id || lines.some(({ id }) => id === fields.line_id)) &&
        (!fields.danger_grade_id || danger.grade === fields.danger_grade_id) &&
        (!fields.big_type_id || danger.bigType.id === fields.big_type_id) &&
        (!fields.small_type_id || danger.smallType.id === fields.small_type_id) &&
        (!fields.duty_dept_id || line.team.id === fields.duty_dept_id) &&
        (!fields.data_sources_type || danger.source === fields.data_sources_type) &&
        (!fields.discover_user_id || danger.reporter.id === fields.discover_user_id) &&
        (!fields.keyword || searchable.some((text) => text.includes(fields.keyword)))
      )
    })
    // The sort field holds a column and a direction, such as "danger.danger_grade_id asc". Without
    // it the column is undefined, which leads to reportedAt in descending order.
    const [column, direction] = (fields.sort ?? '').split(' ')
    const key = column === 'danger.danger_grade_id' ? 'grade' : 'reportedAt'
    // Sorting in place is harmless to the stored order, since filter has made a new array. Grades
    // are single digits, so comparing them as text puts "3" ahead of "2" when descending.
    found.sort((a, b) => a[key].localeCompare(b[key]) * (direction === 'asc' ? 1 : -1))
    return paged(found, fields, dangerRecord)
  })

  post('getHiddenDangerByTower', ({ towerId }) => {
    const tower = province.tower(towerId)
    if (!tower) return refused('杆塔不存在')
    const there = dangersOf(world).filter((danger) => threatens(danger, tower))
    return ok(there.map(shortRecord))
  })
  post('getHiddenDangerByDataId', ({ dataSourcesType, dataSourcesId }) => {
    // Only source type "1" refers to a patrol. For other types this is false, for an unknown id
    // undefined, and in both cases the filter below lets nothing through.
    const patrol = dataSourcesType === '1' && patrolsOf(world).find(({ id }) => id === dataSourcesId)
    const reported = dangersOf(world).filter(({ id }) => patrol && patrol.dangerIds.includes(id))
    return ok(reported.map(shortRecord))
  })

  // The handler returns plain data and leaves the envelope to this wrapper. It also gets the
  // request context, needed for picture links, and the user.
  const dangerEndpoint = (path: string, handler: (danger: Danger, c: Context, user: Person) => unknown) =>
    post(path, ({ dangerId }, user, c) => {
      const danger = dangerById(world, dangerId)
      return danger ? ok(handler(danger, c, user)) : refused('隐患不存在')
    })

  dangerEndpoint('getDangerDetailInfo', (danger, c, user) => {
    // Built once, because the patrols and orders below repeat its company and tower names.
    const record = dangerRecord(danger)
    // Patrols count when their sign-in time is later than the report and their tower stands within
    // a segment. The times are compared as text, so both need the same format.
    return {
      dangerBaseInfo: { ...record, isShow: inUserCompany(user, lineOfDanger(danger)) ? '1' : '0' },
      dangerManagementInfo: danger.investigation,
      dangerDisposeList: disposals(danger, c),
      dangerFileList: danger.photos.map(({ id, key, at }) => ({
        id,
        file_path: pictureUrl(c, key),
        crate_time: at,
      })),
      equipPhotoList: danger.cameras.map(({ id, device }) => ({
        id,
        equip_id: device.id,
        equip_name: device.name,
        file_url: pictureUrl(c, `danger/camera-${device.code}`),
      })),
      keepWatchRecordList: watchRecordsOfDanger(world, danger.id),
      tourRecordList: patrolsOf(world)
        .filter(({ tower, signInTime }) => signInTime > danger.reportedAt && threatens(danger, tower))
        .map(({ id, tower, person, signInTime }) => ({
          id,
          lineName: province.line(tower.lineId)!.fullName,
          towerName: tower.number,
          companyName: record.company_name,
          userName: person.name,
          recordTime: signInTime,
        })),
      rectifyList: danger.orders.map(({ id, number, at, content, status }) => ({
        id,
        rectify_no: number,
        lineTowerName: record.lineTowerName,
        creation_time: at,
        content,
        statusName: orderStatusNames[status],
      })),
      reimbursementList: danger.vouchers.map((voucher) => ({
        ...voucherRecord(voucher),
        trees: voucher.trees
          .map(({ tree_type, tree_num, unit_price }) => `${tree_type} ${tree_num}棵&times;${unit_price}元`)
          .join('<br/>'),
      })),
    }
  })
  dangerEndpoint('getDangerDisposeList', disposals)
  // Escapes texts at any depth by replacing characters in the JSON form. The entities contain no
  // quotes or backslashes, so the text still parses. Before the form is filled in, the result
  // stays undefined.
  dangerEndpoint(
    'getDangerManagementInfo',
    ({ investigation }) => investigation && JSON.parse(escaped(JSON.stringify(investigation))),
  )
  dangerEndpoint('getDangerLineTower', (danger) =>
    segmentsOf(danger).map(({ line, start, end }) => ({
      line_id: line.id,
      line_name: escaped(line.fullName),
      start_tower_id: start.id,
      start_tower_name: start.number,
      end_tower_id: end.id,
      end_tower_name: end.number,
      DYDJ: line.voltage.code,
      voltageName: line.voltage.name,
    })),
  )
  // Distance is counted by tower index from the stored segment ends: for an end at index 40,
  // cameras at 25 to 55 on the same line qualify. Towers between the two ends aren't measured
  // from.
  dangerEndpoint('getEquipInfo', ({ towers }) =>
    camerasNear(towers, 15).map(({ id, name }) => ({ key_id: id, equip_name: name })),
  )
}

/**
 * Here danger_status is a number, while dangerRecord sends the same status as a string.
 */
const shortRecord = ({ id, bigType, smallType, grade, status }: Danger) => ({
  id,
  big_type_name: bigType.name,
  small_type_name: smallType.name,
  danger_grade_name: dangerGradeNames[grade],
  danger_status: Number(status),
  danger_status_name: dangerStatusNames[status],
})

/**
 * Keeps the order of the history, latest first, and adds the kind that stepRecord leaves out.
 */
const disposals = ({ history }: Danger, c: Context) =>
  history.map((step) => ({
    dispose_type_name: step.kind,
    ...stepRecord(step),
    fileMapList: filesAt(c, step.photos),
  }))
