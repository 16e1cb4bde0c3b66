import { places, type Place } from './places'
import { toDegrees } from './plane'
import type { Unit } from './types'

/** The city companies with their counties and teams. The first two teams of a county maintain its lines. */
const teamNames = ['输电一班', '输电二班', '属地巡视班', '群众护线班']

/** The companies of these cities and of their counties go by their registered names, as many real ones do. */
const namedInFull = ['临江市', '北川市', '鹿溪市']

const unit = (id: string, level: Unit['level'], parentId: string, { at }: Place) => {
  const [lng, lat] = toDegrees(at)
  return { id, pmsId: `PMS-${id}`, level, parentId, lng, lat }
}

export const cities = places.map((city, index): Unit => {
  const place = city.name.replace('市', '')
  return {
    ...unit(`C${String(index + 1).padStart(2, '0')}`, 'city', '', city),
    name: namedInFull.includes(city.name) ? `云岭${city.name}供电公司` : `${place}公司`,
    place,
  }
})

export const counties = places.flatMap((city, index) =>
  city.parts.map((county, order): Unit => ({
    ...unit(`${cities[index].id}${order + 1}`, 'county', cities[index].id, county),
    name: namedInFull.includes(city.name) ? `${city.name}${county.name}供电公司` : `${county.name}公司`,
    place: county.name,
  })),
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
