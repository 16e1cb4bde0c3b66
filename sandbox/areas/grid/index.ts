import { answers, found, ok, pageOf, type Fields, type Services, type World } from '../../kit'
import { province } from '../../province'
import { deviceTypes } from '../../province/devices'
import { kilometres } from '../../province/plane'
import { random } from '../../province/random'
import type { Line } from '../../province/types'
import { walkerPlace, walkers } from '../map-home/ledger'
import { ledgerOf, ratedPower, towerOf } from './ledger'

/** What the services know of one line: its ledger and load, who is out along it, its devices and its towers. */
export default function grid(services: Services, world: World) {
  const { get, post } = answers(services).open
  /** An answer about the line that a field names */
  const ofLine = (
    method: typeof get,
    path: string,
    idField: string,
    make: (line: Line, fields: Fields) => object,
  ) =>
    method(path, (fields) => {
      const line = province.line(fields[idField])
      return line ? make(line, fields) : { code: 200, data: null, result: null }
    })

  ofLine(get, 'kavoSdgk/line/getLineInfo', 'id', (line) => found([ledgerOf(line)]))

  ofLine(get, 'kavoSdgk/line/getLineFlow', 'pmsLineId', (line) => {
    // A line that is still being built carries nothing.
    if (!line.since) return found({})
    const share = 0.2 + random(`load ${line.id}`)() * 0.7
    return found({ info: { I_P: Math.round(ratedPower(line) * share * 10) / 10, LOAD_RATE: share } })
  })

  const outAlong = (line: Line) =>
    walkers(world).filter((walker) => line.towers.some((tower) => kilometres(tower, walker) < 1))
  ofLine(get, 'kavoSdgk/line/getYdxjOnlineRen', 'ldLineId', (line) =>
    found(outAlong(line).map((walker) => ({ ...walkerPlace(walker), ydxj_type: walker.kind }))),
  )
  ofLine(post, 'kavoSdgz/device/basLine/getInspectionAll', 'objId', (line) => {
    const out = outAlong(line).map(({ person }) => person)
    const keepers = province.people.filter(({ team }) => team === line.team)
    return ok([{}, { numM: new Set([...keepers, ...out]).size, numd: out.length }, {}, {}, {}, {}])
  })

  ofLine(post, 'kavoSdgz/linePicture/lineEquipInfo', 'lineId', (line) => {
    const devices = province.devices.filter((device) => device.line === line)
    return ok(
      deviceTypes.flatMap(([type, name]) => {
        const num = devices.filter((device) => device.type === type).length
        const onlineNum = devices.filter((device) => device.type === type && device.online).length
        return num ? [{ name, num, onlineNum, rate: Math.round((onlineNum / num) * 1000) / 10 }] : []
      }),
    )
  })

  ofLine(get, 'kavoSdgz/device/basRunningTower/querytowersecionlist', 'SSXL', (line, { pageNo, pageSize }) =>
    ok(pageOf(line.towers, pageNo, Number(pageSize)).map((tower) => towerOf(line, tower))),
  )
}
