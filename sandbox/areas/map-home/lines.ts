/*
 * Serves lines, their towers and the devices on them to the map, mostly by filtering the
 * province's data on each request. Tower rows and the search by map section both take positions
 * from the patrol state's placeOf, so a tower is found where its row says it stands; the drawn
 * path of a line uses the towers' own coordinates instead. Unknown ids give null or an empty list,
 * not an error.
 */
import { dayText, endpoints, ok, okResult, type Services, type World } from '../../kit'
import { province } from '../../province'
import { deviceRow, lineFeature } from '../../province/features'
import type { Line, Tower } from '../../province/types'
import { sentOn } from '../alarms/cameras'
import { positionsOf } from '../patrol/state'

/** Lines, towers, and the devices on them with their pictures. */
export function lines(services: Services, world: World) {
  const { get, post } = endpoints(services).open
  const { placeOf } = positionsOf(world)
  get('kavoSdgk/line/getLineInfoForApp', ({ id }) => {
    const line = province.line(id)
    return okResult(line ? lineFeature(line).properties : null)
  })
  get('kavoSdgk/line/getLineGeojson', ({ id }) => {
    const line = province.line(id)
    return okResult(line ? partsOf(line).map((geometry) => ({ geojson: JSON.stringify(geometry) })) : [])
  })

  const towerRow = (tower: Tower) => {
    const { voltage } = province.line(tower.lineId)!
    return {
      ID: tower.id,
      NAME: tower.number,
      ALIAS: tower.number,
      GTBH: tower.number,
      PMS_TOWERID: tower.id,
      PMS_LINEID: tower.lineId,
      DYDJ: voltage.code,
      VOLTAGE: voltage.text,
      LON: placeOf(tower).lng,
      LAT: placeOf(tower).lat,
    }
  }
  // The voltages come as a list in brackets, bare or quoted.
  get('kavoSdgk/line/getLdLineList', ({ dydj = '' }) => {
    // '("33","35")' becomes ['33', '35']. Without a parameter the only code is an empty text.
    // Spaces aren't removed, so a code after ", " wouldn't match.
    const codes = dydj.replace(/[()"]/g, '').split(',')
    const lines = province.lines.filter(({ voltage }) => codes.includes(voltage.code))
    return okResult(lines.map(({ id, fullName }) => ({ ID: id, NAME: fullName, ALIAS: fullName })))
  })
  get('kavoSdgk/line/getLdTowerList', ({ lineId }) =>
    okResult((province.line(lineId)?.towers ?? []).map(towerRow)),
  )
  get('kavoSdgk/line/getLdTowers', ({ minLon, maxLon, minLat, maxLat, diff = '0' }) => {
    // The parameters are texts, and without Number the margin would be appended: "118" + "0" is
    // "1180". A missing bound becomes NaN, which fails each comparison and leaves no towers.
    const [west, east, south, north, margin] = [minLon, maxLon, minLat, maxLat, diff].map(Number)
    const within = (tower: Tower) => {
      const { lng, lat } = placeOf(tower)
      return lng >= west - margin && lng <= east + margin && lat >= south - margin && lat <= north + margin
    }
    return okResult(province.towers.filter(within).map(towerRow))
  })

  post('kavoSdgz/device/basLine/page', ({ XLMC = '' }) => {
    // An empty or blank name is contained in each line's name, so it lists them all. The matches
    // aren't split into pages, and count is their full number.
    const lines = province.lines.filter(({ fullName }) =>
      fullName.toLowerCase().includes(XLMC.trim().toLowerCase()),
    )
    return {
      code: 200,
      count: lines.length,
      data: lines.map(({ id, fullName, voltage }) => ({
        obj_ID: id,
        xlmc: fullName,
        dydjname: voltage.name,
      })),
    }
  })

  // --- Devices and their pictures
  const device = (id: string) => province.devices.find((one) => one.id === id)
  get('kavoSdgk/equip/getPictureDevice', ({ lineId, type }) =>
    okResult(
      province.devices.filter(({ line, ...one }) => line.id === lineId && one.type === type).map(deviceRow),
    ),
  )
  get('kavoSdgk/equip/getEquipInfoById', ({ equipId }) => {
    const one = device(equipId)
    return okResult(one ? deviceRow(one) : null)
  })
  get('kavoSdgz/holographic/visual/getPicList', ({ equip_id, startTime, create_time }) => {
    const one = device(equip_id)
    const day = (startTime ?? create_time ?? dayText()).slice(0, 10)
    // An unknown device yields no pictures, so the callback that reads one!.name doesn't run for
    // it.
    return ok(
      (one ? sentOn(world, day, one) : []).map(({ key, at }) => ({
        file_url: key,
        transfer_oss: 0,
        disk_path: '',
        equip_id,
        equip_name: one!.name,
        create_time: at,
      })),
    )
  })
}

/** A line that is still being built has gaps in its path. */
function partsOf({ towers, since }: Line) {
  // With 20 towers the gap is [11, 13]: the first piece holds indexes 0 to 10, the second starts
  // at 13, and towers 11 and 12 are left out. A line with a since value stays in one piece.
  const gap = since ? [] : [Math.round(towers.length * 0.55), Math.round(towers.length * 0.65)]
  const pieces = gap.length ? [towers.slice(0, gap[0]), towers.slice(gap[1])] : [towers]
  return pieces.map((piece) => ({ type: 'LineString', coordinates: piece.map(({ lng, lat }) => [lng, lat]) }))
}
