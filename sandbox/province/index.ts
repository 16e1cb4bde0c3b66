import { devices } from './devices'
import { lines, voltages } from './grid'
import { people } from './people'
import { outline } from './places'
import type { Province } from './types'
import { cities, counties, teams } from './units'

export type * from './types'

const byId = <Row extends { id: string }>(rows: Row[]) => new Map(rows.map((row) => [row.id, row]))

const towers = lines.flatMap((line) => line.towers)
const linesById = byId(lines)
const towersById = byId(towers)
const unitsById = byId([...cities, ...counties, ...teams])
const peopleByName = new Map(
  people.flatMap((person) => [person.id, person.loginName].map((key) => [key, person])),
)

export const province: Province = {
  name: '云岭省',
  voltages,
  cities,
  counties,
  teams,
  people,
  lines,
  towers,
  devices,
  outline,
  line: (id) => linesById.get(id),
  tower: (id) => towersById.get(id),
  unit: (id) => unitsById.get(id),
  person: (idOrLoginName) => peopleByName.get(idOrLoginName),
}
