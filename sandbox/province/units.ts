import { places, type Place } from './places'
import { toDegrees } from './plane'
import type { Unit } from './types'

/** The city companies with their counties and teams. The first two teams of a county keep up its lines. */
const teamNames = ['输电一班', '输电二班', '属地巡视班', '群众护线班']

const unit = (id: string, name: string, level: Unit['level'], parentId: string, place: Place): Unit => {
  const [lng, lat] = toDegrees(place.at)
  return { id, pmsId: `PMS-${id}`, name, level, parentId, lng, lat }
}

export const cities = places.map((place, index) =>
  unit(`C${String(index + 1).padStart(2, '0')}`, place.name.replace('市', '公司'), 'city', '', place),
)

export const counties = places.flatMap((place, index) =>
  place.parts.map((county, order) =>
    unit(`${cities[index].id}${order + 1}`, `${county.name}公司`, 'county', cities[index].id, county),
  ),
)

export const teams = counties.flatMap((county) =>
  teamNames.map((name, order): Unit => ({
    ...county,
    id: `${county.id}${order + 1}`,
    pmsId: `PMS-${county.id}${order + 1}`,
    name,
    level: 'team',
    parentId: county.id,
  })),
)
