/** A trip that is entered by hand: what its form offers, its photos, and the record. */
import { endpoints, ok, refused, timeText, type Services, type World } from '../../kit'
import { province } from '../../province'
import { latestFirst } from '../alarms/times'
import { picturesOf } from '../common/state'
import { reclosings, tripPhotosOf, tripsOf } from './state'

/**
 * Serves the form for entering a trip by hand. Choices narrow from unit to county, line and tower,
 * all read from `province`. Photos and trips live in two separate lists of `world`, joined only by
 * the trip id. A photo may therefore arrive first, and the record joins it if it is saved with the
 * same id as `gzid`.
 */
export function entry(services: Services, world: World) {
  const { get, post } = endpoints(services, '/kavoSdgz')

  get('officeExpand/findCountyAndDepartList', ({ parentId }) => {
    const city = province.cities.find(({ pmsId }) => pmsId === parentId)
    // Two ids are in play: the request names the city by `pmsId`, while counties point to their
    // city by `id`.
    const counties = province.counties.filter((county) => county.parentId === city?.id)
    return ok(counties.map(({ id, name, pmsId }) => ({ id, name, pmsId })))
  })

  post('device/basLine/getLineSelectByYwdw', ({ pms_office_id, county_depart_id, dydj }) => {
    const lines = province.lines.filter(
      ({ since, city, county, voltage }) =>
        since &&
        (!pms_office_id || city.pmsId === pms_office_id) &&
        (!county_depart_id || county.pmsId === county_depart_id) &&
        (!dydj || voltage.code === dydj),
    )
    return ok({ data: lines.map(({ id, fullName }) => ({ key: id, value: fullName, xlxz: '1' })) })
  })

  post('device/basRunningTower/getTowerByLineIdAndNature', ({ lineId }) =>
    ok((province.line(lineId)?.towers ?? []).map(({ id, number }) => ({ key: id, value: number }))),
  )

  post<{ file?: unknown; id?: string }>('overHaul/faulttripcz/uploadFaultFile2', ({ file, id }) => {
    if (!(file instanceof Blob) || !file.size) return refused('没有文件')
    const key_id = world.newId('F')
    // The first photo of a new trip comes without an id, so one is made here. The answer carries
    // it as `gz_id`, for later uploads and the record.
    const photo = { key_id, file_path_o: `fault/${key_id}.jpg`, gz_id: id || world.newId('T') }
    picturesOf(world).set(photo.file_path_o, file)
    tripPhotosOf(world).push(photo)
    return ok(tripPhotosOf(world).filter(({ gz_id }) => gz_id === photo.gz_id))
  })

  post('overHaul/faulttripcz/deleteFaultFile', ({ ids, gz_id }) => {
    const photos = tripPhotosOf(world)
    const at = photos.findIndex((photo) => photo.key_id === ids && photo.gz_id === gz_id)
    if (at < 0) return refused('文件不存在')
    photos.splice(at, 1)
    return ok()
  })

  post('overHaul/faulttripcz/saveManualGz', (record) => {
    const line = province.line(record.gzxlid)
    const all = tripsOf(world)
    if (!line || !reclosings[record.chzdzqk] || !record.gzfssj) return refused('必填项不完整')
    if (line.voltage.code !== record.dydj) return refused('线路与电压等级不符')
    // Both times are fixed-width text, so comparing strings compares times.
    if (record.gzfssj > timeText()) return refused('跳闸时间不能晚于当前时间')
    if (all.some((trip) => trip.line === line && trip.at === record.gzfssj)) return refused('该故障已存在')
    // Unknown or blank towers drop out, leaving zero to two. The empty phase keeps the trip out of
    // the locators' and recorders' lists, which match on phase.
    all.push({
      id: record.gzid || world.newId('T'),
      line,
      towers: [record.gzsb, record.gzsb2].flatMap((id) => province.tower(id) ?? []),
      at: record.gzfssj,
      cause: record.tzyy1,
      detail: record.tzyy2,
      phase: '',
      reclosing: record.chzdzqk,
      source: Number(record.type),
      entered: { county: record.bmXgsmc, story: record.gzqk, remark: record.bz },
    })
    all.sort(latestFirst)
    return ok()
  })
}
