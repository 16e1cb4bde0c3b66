/*
 * Reports laser guns and de-icing devices from the map's data, as yearly and city figures and as
 * paged lists. Both kinds are brought into one shape: `cityId`, `since` and `type` serve the
 * filters, while `row` is what the lists return. `heldBy` does the selecting for charts and lists
 * alike.
 */
import { endpoints, ok, paged, type Services } from '../../kit'
import { province } from '../../province'
import { cannons, deicers } from '../map-home/equipment'

/** The laser guns of the map's layer, each once, with the people responsible for them */
const guns = () =>
  cannons()
    .filter(({ key_id }, index, all) => all.findIndex((one) => one.key_id === key_id) === index)
    .map(({ key_id, longitude, latitude, ...gun }) => {
      // The gun's `ssds` has to name a city that has a person in this role; otherwise reading the
      // keeper's name below throws.
      const keeper = province.people.find(({ city, role }) => city?.name === gun.ssds && role === 'DSGSSDZZ')!
      const row = {
        ...gun,
        deviceCode: key_id,
        lon: longitude,
        lat: latitude,
        managerMan: keeper.name,
        phone: keeper.mobile,
      }
      // All guns count as mobile, so their `gdsCount` is 0 in each city.
      return { cityId: keeper.city!.id, since: gun.date, type: '移动式', row }
    })

/**
 * The key is 'RB-' followed by a unit's id, and that unit's parent is taken as the city. An
 * unknown id would throw.
 */
const deicingDevices = () =>
  deicers().map(({ key_id, name, type, tfbdz, zcbdz, buid_date }) => ({
    cityId: province.unit(key_id.replace('RB-', ''))!.parentId,
    since: buid_date,
    type,
    row: { name, type, tfbdz, zcbdz, buid_date },
  }))

type Device = { cityId: string; since: string; type: string }

/** A year counts what was in service by its end. */
const heldBy = (cityId?: string, year?: unknown) => (device: Device) =>
  (!cityId || device.cityId === cityId) && (!year || device.since.slice(0, 4) <= String(year))

/** Laser guns and de-icing devices, in figures and in lists. */
export function equipment(services: Services) {
  endpoints(services, '/kavoIndex').get('index/secondfloor/inspectionDevice', ({ type }) => {
    const kinds: Record<string, Device[]> = { 激光炮装置: guns(), 融冰装置: deicingDevices() }
    const year = [4, 3, 2, 1, 0].map((ago) => String(new Date().getFullYear() - ago))
    // The figures are cumulative: a device in service since 2022 counts in 2022 and each later
    // year, but not in 2021.
    const yearly = (devices: Device[]) => year.map((one) => devices.filter(heldBy('', one)).length)
    // An unknown type leaves the city lists empty, while the yearly figures still cover both
    // kinds.
    const selected = kinds[type] ?? []
    // Cities without a device of the selected kind are left out. The count arrays below follow
    // this order, with 0 where a city has none of a type.
    const cities = province.cities.filter(({ id }) => selected.some(heldBy(id)))
    const byCity = (devices: Device[]) => cities.map(({ id }) => devices.filter(heldBy(id)).length)
    return ok({
      deviceFiveYear: { year, numJGP: yearly(kinds.激光炮装置), numRB: yearly(kinds.融冰装置) },
      devicTypeMap: Object.entries(kinds).map(([yjzb, { length }]) => ({ yjzb, num: length })),
      yjzbUnitList: {
        unit: cities.map(({ name }) => name),
        unitId: cities.map(({ id }) => id),
        totalCount: byCity(selected),
        gdsCount: byCity(selected.filter(({ type }) => type === '固定式')),
        ydsCount: byCity(selected.filter(({ type }) => type === '移动式')),
      },
    })
  })

  const { get, post } = endpoints(services, '/kavoSdgz')
  // Filters need the device fields, so `row` is unwrapped only when the page is made.
  post('index/thirdfloor/getLaserGunDeviceList', (selected) =>
    paged(guns().filter(heldBy(selected.ssdsId, selected.date)), selected, ({ row }) => row),
  )
  post('index/thirdfloor/getRbDeviceList', ({ ywdwId, year, type, tfbdz, ...page }) => {
    // City and year are checked on the device, the other filters on its row.
    const rows = deicingDevices()
      .filter(heldBy(ywdwId, year))
      .map(({ row }) => row)
    return paged(
      rows.filter((row) => (!type || row.type === type) && (!tfbdz || row.tfbdz === tfbdz)),
      page,
    )
  })
  get('yjzb/getDeviceType', () => [{ type: '固定式' }, { type: '移动式' }])
  get('yjzb/getParkSubstation', () =>
    [...new Set(deicers().map(({ tfbdz }) => tfbdz))].map((tfbdz) => ({ tfbdz })),
  )
}
