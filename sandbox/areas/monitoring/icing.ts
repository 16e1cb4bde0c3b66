/** What the icing monitors and the cameras see: their latest pictures, and the ice on them. */
import { endpoints, dayText, ok, paged, type Paged, type Services, type World } from '../../kit'
import { province, type Device } from '../../province'
import { picturesOn, sentOn } from '../alarms/cameras'
import { withDevice, weatherOf } from './latest'
import { devicesWith, distinct, lastReport, lastReportText, listRow, onlineAmong } from './state'
import { iceAt } from './measures'

/** A device that is offline has none. */
export const latestPicture = (device: Device) => picturesOn(dayText(), device).at(-1)

/** Only a monitor measures the ice. */
const iceOf = (device: Device) => (device.type === '002' ? iceAt(device, lastReport(device)) : null)

/** "1" none, "2" light, "3" heavy, "4" unknown */
function iceState(device: Device) {
  // An offline monitor still has a thickness from its last report, but its state is unknown, so
  // both checks come before the thresholds. Ice is rounded to a tenth first: 0.04 becomes 0 and
  // counts as none, 4.9 is light and 5 is heavy.
  const ice = iceOf(device)
  if (ice === null || !device.online) return '4'
  if (ice >= 5) return '3'
  return ice > 0 ? '2' : '1'
}

const counts = (devices: Device[]) => ({
  onlineEquipCount: onlineAmong(devices),
  allEquipCount: devices.length,
})

export function icing(services: Services, world: World) {
  const { get, post, both } = endpoints(services, '/kavoSdgz')

  // Cities without a matching device stay in the list with zero counts. The types are joined with
  // commas, as `devicesWith` splits them again; an empty or absent list joins to nothing and
  // matches all types.
  post<{ equipTypeIdList?: string[] }>('officeExpand/officeAndEquipCountList', ({ equipTypeIdList }) =>
    ok(
      province.cities.map(({ name, pmsId }) => ({
        name,
        pmsId,
        ...counts(devicesWith({ type: equipTypeIdList?.join(), unit: pmsId })),
      })),
    ),
  )
  // Only lines that carry a matching device appear. Lines are compared by identity, which works
  // because `distinct` returns the very objects that the devices refer to.
  post('device/basLine/getLineAndEquipCountSelected', ({ equipTypeIds, pms_office_id, dydj }) => {
    const devices = devicesWith({ type: equipTypeIds, unit: pms_office_id, voltage: dydj })
    return ok({
      data: distinct(devices, ({ line }) => line).map((line) => ({
        key: line.id,
        value: line.fullName,
        ...counts(devices.filter((device) => device.line === line)),
      })),
    })
  })

  post<Paged>('holographic/visual/queryiceequipdata', (body) => {
    // The body's names differ from their use: `imageResource` is the device type and
    // `maintenance_id` the city company. Without `params` every filter is undefined and lets all
    // devices through.
    const {
      imageResource: type,
      maintenance_id: unit,
      dydj,
      line_id: line,
      timeLimit,
      iceType,
    } = body.params ?? {}
    // Asking for state "4" returns offline monitors and also devices of other types, because those
    // have no ice reading at all.
    const devices = devicesWith({ type, unit, voltage: dydj, line }).filter(
      (device) =>
        (timeLimit !== 'today' || latestPicture(device)) && (!iceType || iceState(device) === iceType),
    )
    // `picDay` is the day of the last report, not that of the picture, so it is filled even where
    // `file_url` is null.
    return paged(devices, body, (device) => ({
      ...listRow(device),
      ssds: device.line.city.name,
      picDay: lastReportText(device).slice(0, 10),
      file_url: latestPicture(device)?.key ?? null,
      transfer_oss: 0,
      disk_path: '',
      iceThickness: iceOf(device),
      air_temperature: weatherOf(device).air_temperature,
    }))
  })

  get(
    'holographic/state/icingMonitor/realTime',
    withDevice((device) => {
      // Rain comes in millimetres an hour. The intensity is turned into millimetres a minute, 3
      // becoming 0.05, while `rainFall` keeps the hourly figure. The spread has to come first, or
      // it would overwrite the converted value.
      const weather = weatherOf(device)
      return [
        {
          ...weather,
          precipitation_intensity: Number((weather.precipitation_intensity / 60).toFixed(2)),
          rainFall: weather.precipitation_intensity,
          lineName: device.line.fullName,
          imageUrl: latestPicture(device)?.key ?? null,
          iceThickness: iceOf(device),
          weatherTime: lastReportText(device),
          createTime: lastReportText(device),
        },
      ]
    }),
  )
  // Covers the single day in `startTime`; no end is read.
  get(
    'holographic/state/icingMonitor/history/picture',
    withDevice((device, { startTime }) =>
      picturesOn(startTime, device).map(({ key, at }) => ({
        file_url: key,
        change_time: at,
        create_time: at,
      })),
    ),
  )

  // The latest picture of each camera on a tower (level 5), or in the province
  both('holographic/visual/getPicByLevel', (fields) => {
    // Any other level, or a missing id, leaves a falsy value, which `devicesWith` takes as no
    // tower filter. Level "5" is the one that tree.ts gives to towers.
    const tower = fields.officeLevel === '5' && fields.id
    const devices = devicesWith({ type: fields.equip_type_id, unit: fields.company_id, tower })
    // The filter must stay ahead of the rows: each row destructures the first entry of its list,
    // which throws when the list is empty.
    return paged(devices.filter(latestPicture), fields, (device) => {
      const [{ key, at }] = sentOn(world, dayText(), device)
      return { ...listRow(device), equip_id: device.id, file_url: key, change_time: at, create_time: at }
    })
  })
}
