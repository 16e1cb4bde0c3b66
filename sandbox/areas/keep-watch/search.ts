import { within, type Fields } from '../../kit'
import { province } from '../../province'
import type { Person, Unit } from '../../province/types'
import type { Watch } from './state'

/** Whether a watch is one that a user may see and has asked for, in the list of tasks or that of records */
export const asked = (fields: Fields, user: Person) => (watch: Watch) => {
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
    (within(user, line) || user.city === cityOf(watch.team)) &&
    Object.entries(own).every(([key, value]) => !fields[key] || fields[key] === value)
  )
}

const countyOf = (team: Unit) => province.unit(team.parentId)!
const cityOf = (team: Unit) => province.unit(countyOf(team).parentId)

export const fullNameOf = (team: Unit) => countyOf(team).name + team.name
