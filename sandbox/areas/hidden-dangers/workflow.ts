/*
 * Carries a hidden danger through its statuses. A report starts at "1", filing moves it to "2", an
 * application for closure to "3", and the review ends it at "4" or returns it to "2". Apart from
 * reporting and unbinding a camera, requests run through action, which finds the danger and checks
 * status and right before it calls the step's own function. Most of those functions add an entry
 * to the history, which other modules read as latest first. A reported danger can also leave the
 * list, by deletion or by becoming a defect.
 */
import {
  endpoints,
  ok,
  parseJson,
  photosIn,
  refused,
  timeText,
  type Fields,
  type Services,
  type World,
} from '../../kit'
import { province } from '../../province'
import type { Person } from '../../province/types'
import { gradeNames, reportDefect } from '../defects/state'
import { kinds } from '../defects/library'
import {
  classificationIn,
  dangerById,
  dangerGradeNames,
  dangersOf,
  dangerStatusNames,
  reportDanger,
  towersIn,
} from './state'
import type { Danger, DangerStatus } from './types'
import { disposalNames } from './library'
import { anybody, mayControl, mayDeletePhotos, mayFollowUp, mayReview, type Right } from './rights'

/** The actions on a hidden danger; each requires a status and a right. */
export function workflow(services: Services, world: World) {
  // The base is the common root because one action lies under appDefectRecord. A path without a
  // slash gets the appHiddenDanger prefix in action.
  const { post } = endpoints(services, '/mobileBackstage')

  post('appHiddenDanger/saveHiddenDanger', (fields, user) => {
    const photos = photosIn(fields.fileList, 'file_path')
    // Without a photo nothing is stored. reportDanger returns either the new danger or an error
    // text, which the type test on the next line tells apart.
    const reported = photos.length ? reportDanger(world, user, fields, photos) : '请上传隐患图片'
    return typeof reported === 'string' ? refused(reported) : ok(reported.id)
  })

  /** `act` returns the reason for a refusal, or nothing. */
  const action = (
    path: string,
    status: DangerStatus,
    may: Right,
    act: (danger: Danger, fields: Fields, user: Person) => string | void,
  ) =>
    post(path.includes('/') ? path : `appHiddenDanger/${path}`, (fields, user) => {
      // The forms name the danger's id differently. The order matters: delDangerFile uses id for
      // the photo, so a dangerId or danger_id must win over it.
      const danger = dangerById(world, fields.dangerId ?? fields.danger_id ?? fields.id)
      if (!danger) return refused('隐患不存在')
      if (danger.status !== status) return refused(`隐患已在“${dangerStatusNames[danger.status]}”，请刷新`)
      if (!may(user, danger)) return refused('没有权限')
      // Nothing is rolled back after a refusal, so act has to make its checks before its first
      // change.
      const reason = act(danger, fields, user)
      return reason ? refused(reason) : ok(null, { msg: '操作成功' })
    })
  const addStep = ({ history }: Danger, kind: string, person: Person, content: string, fileList?: string) => {
    // Must insert at the front: closingOf takes the first entry of a closed danger as the step
    // that closed it.
    history.unshift({ kind, person, at: timeText(), content, photos: photosIn(fileList, 'file_path') })
  }
  const remove = (danger: Danger) => {
    // The danger must still be in the list, as it is right after the lookup in action. For one
    // that isn't, indexOf gives -1 and splice would remove the last danger instead.
    dangersOf(world).splice(dangersOf(world).indexOf(danger), 1)
  }

  // --- Reported
  action('delHiddenDanger', '1', mayReview, remove)
  action('hiddenDangerFiled', '1', mayReview, (danger, fields, user) => {
    const classified = classificationIn(fields)
    if (!classified) return '请选择隐患分类和等级'
    // The reviewer's types, grade and explanation replace those of the report in the same step
    // that sets the status.
    Object.assign(danger, classified, { status: '2' })
    addStep(danger, '归档', user, '情况属实，纳入管控。')
  })
  // The defect takes the danger's place.
  action('appDefectRecord/changeToDefect', '1', mayReview, (danger, fields, user) => {
    const tower = province.tower(fields.towerId)
    const kind = kinds.find(({ description }) => description.id === fields.defectDescribeId)
    if (!tower) return '杆塔不存在'
    if (!kind || !gradeNames[fields.defectGradeId]) return '请选择缺陷分类和等级'
    // Comes after the checks, so that a refused request keeps the danger. Its photos are still
    // readable below, since removal only takes the object off the list.
    remove(danger)
    reportDefect(world, {
      tower,
      reporter: user,
      grade: fields.defectGradeId,
      part: kind.part,
      place: kind.place,
      description: kind.description,
      explanation: fields.defectExplain,
      photos: danger.photos.map(({ key }) => key),
    })
  })

  // --- Under control
  action('saveHiddenDangerDispose', '2', mayFollowUp, (danger, fields, user) => {
    // Types count from 1: "1" gives index 0, 现场管控. "0", "4" or a text that is no number finds
    // nothing and is refused.
    const kind = disposalNames[Number(fields.dispose_type) - 1]
    if (!kind) return '处置类型不存在'
    addStep(danger, kind, user, fields.dispose_content, fields.fileList)
  })
  action('updateHiddenDangerLevel', '2', mayControl, (danger, { dangerGradeId, disposeContent }, user) => {
    if (!dangerGradeNames[dangerGradeId]) return '隐患等级不存在'
    danger.grade = dangerGradeId
    addStep(danger, '级别变更', user, disposeContent)
  })
  action('updateDangerInfo', '2', mayControl, (danger, { lineTowerList }) => {
    const towers = towersIn(lineTowerList)
    if (!towers) return '杆段不完整'
    danger.towers = towers
  })
  // What is sent replaces the whole record.
  action('updateHiddenDangerManagement', '2', mayFollowUp, (danger, fields, user) => {
    // The rest pattern keeps all other form fields, whatever their names, because they differ by
    // danger type. The driver list arrives as JSON text and is parsed before it is stored.
    const { lineTowerList, hidden_danger_explain, driverList, ...investigation } = fields
    const towers = towersIn(lineTowerList)
    if (!towers) return '杆段不完整'
    danger.towers = towers
    danger.explanation = hidden_danger_explain
    danger.investigation = { ...investigation, driverList: parseJson(driverList) }
    addStep(danger, '信息修改', user, '已更新排查治理信息。')
  })
  action('addhiddenDangerFile', '2', anybody, ({ photos }, { file_path }) => {
    if (!file_path) return '没有文件'
    // A camera's photo brings its time after the key.
    photos.push({ id: world.newId('f'), key: file_path.split('&time=')[0], at: timeText() })
  })
  action('delDangerFile', '2', mayDeletePhotos, (danger, { id }) => {
    if (!danger.photos.some((photo) => photo.id === id)) return '图片不存在'
    danger.photos = danger.photos.filter((photo) => photo.id !== id)
  })
  action('saveDangerEquipInfo', '2', mayControl, ({ cameras }, { equip_id }) => {
    const device = province.devices.find(({ id }) => id === equip_id)
    if (!device) return '设备不存在'
    // Compares device objects, so a camera can be bound once to a given danger but may also be
    // bound to others.
    if (cameras.some((camera) => camera.device === device)) return '设备已绑定'
    cameras.push({ id: world.newId('b'), device })
  })
  action('applyCloseHiddenDanger', '2', mayFollowUp, (danger, { dispose_content, fileList }, user) => {
    if (!dispose_content) return '请填写处理内容'
    // From here the actions that need status "2" are refused until a reviewer has decided.
    danger.status = '3'
    addStep(danger, '申请关闭', user, dispose_content, fileList)
  })

  // --- To be closed
  action('handleHiddenDangerCloseApply', '3', mayReview, (danger, { dangerStatus, disposeContent }, user) => {
    if (dangerStatus !== '2' && dangerStatus !== '4') return '审核结果不明'
    // Rejection returns the danger to "2", where work on it can go on and closure can be applied
    // for again. With "4" the step added next supplies the solve time and solver in dangerRecord.
    danger.status = dangerStatus
    addStep(danger, dangerStatus === '4' ? '闭环通过' : '闭环驳回', user, disposeContent)
  })

  // A camera can be unbound in any state.
  post('appHiddenDanger/delDangerEquipInfo', ({ id }) => {
    // The request carries only the binding's id, so the danger is found through its cameras. It
    // can't go through action, which demands one particular status.
    const danger = dangersOf(world).find(({ cameras }) => cameras.some((camera) => camera.id === id))
    if (!danger) return refused('绑定不存在')
    danger.cameras = danger.cameras.filter((camera) => camera.id !== id)
    return ok()
  })
}
