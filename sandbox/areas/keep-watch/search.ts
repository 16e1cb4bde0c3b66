import { inUserCompany, type Fields } from '../../kit'
import { province } from '../../province'
import type { Person, Unit } from '../../province/types'
import type { Watch } from './state'

/** Returns a predicate for the watches that a user may see and that match the request, for tasks and records alike. */
export const watchFilter = (fields: Fields, user: Person) => (watch: Watch) => {
  const { line } = watch
  const own = {
    taskId: watch.id,
    ssds: line.city.id,
    companyId: line.county.id,
    voltageId: line.voltage.code,
    lineId: line.id,
    deptId: watch.team.id,
    taskType: watch.type,
    // "2" is what a company runs for others.
    dataRange: line.operator === line.city.name ? '1' : '2',
  }
  return (
    (inUserCompany(user, line) || user.city === cityOf(watch.team)) &&
    Object.entries(own).every(([key, value]) => !fields[key] || fields[key] === value)
  )
}

const countyOf = (team: Unit) => province.unit(team.parentId)!
const cityOf = (team: Unit) => province.unit(countyOf(team).parentId)

export const fullNameOf = (team: Unit) => countyOf(team).name + team.name
