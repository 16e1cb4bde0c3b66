/*
 * Checks the generated province on its own and against the JSON files that ship with the
 * application. The first group tests unique ids and names, the references between units, lines,
 * towers and devices, and the accounts used for demonstrations. The second fetches the shipped
 * files and compares them with rows rebuilt by `lineFeature` and `deviceRow`. The tests read one
 * shared `province` and change nothing in it, so their order doesn't matter.
 */
import { describe, expect, test } from 'vitest'
import { province } from '.'
import { deviceRow, lineFeature } from './features'

const ids = (rows: { id: string }[]) => rows.map((row) => row.id)

describe('the province', () => {
  test('names everything once and refers only to what it holds', () => {
    const { cities, counties, teams, people, lines, towers, devices } = province
    for (const rows of [[...cities, ...counties, ...teams], people, lines, towers, devices])
      expect(new Set(ids(rows)).size).toBe(rows.length)
    expect(new Set(people.map((person) => person.loginName)).size).toBe(people.length)
    expect(new Set(lines.map((line) => line.name)).size).toBe(lines.length)

    // Compared by identity, not by id: a lookup has to return the very object that the row holds,
    // so a copy with equal fields counts as lost. `towers[tower.index]` also ties a tower's index
    // to its place in the line.
    const lost = [
      ...lines.filter(
        ({ team, county, city }) =>
          province.unit(team.parentId) !== county || province.unit(county.parentId) !== city,
      ),
      ...towers.filter((tower) => province.line(tower.lineId)?.towers[tower.index] !== tower),
      ...devices.filter(({ tower, line }) => province.tower(tower.id) !== tower || tower.lineId !== line.id),
    ]
    expect(ids(lost)).toEqual([])
  })

  test.each([
    ['admin', 'SGSLD', undefined],
    ['chenli', 'DSGSSDLD', '云汉公司'],
    ['zhaolei', 'ZYBZ', '云汉公司'],
    ['sunyan', 'ZYBY', '云汉公司'],
    ['wangqiang', '', '云汉公司'],
    ['feixing', '', '云汉公司'],
  ])('has the account %s for demonstrations', (loginName, role, city) => {
    const person = province.person(loginName)
    expect([person?.role, person?.city?.name]).toEqual([role, city])
  })

  test('gives the patrol team of the demonstrations lines of its own to walk', () => {
    const [leader, member] = ['zhaolei', 'sunyan'].map((name) => province.person(name)!)
    expect(member.team).toBe(leader.team)
    const voltages = province.lines
      .filter((line) => line.team.id === leader.team!.id)
      .map((line) => line.voltage)
    expect(new Set(voltages).size).toBeGreaterThan(2)
  })
})

describe('the files that ship with the application', () => {
  const shipped = async (name: string) => (await fetch(`/static/js/${name}`)).json()
  const plain = (rows: object[]) => JSON.parse(JSON.stringify(rows))

  test('match the province; if not, run scripts/province-files.ts', async () => {
    const { features } = await shipped('220ac.json')
    expect(features).toEqual(
      plain(province.lines.filter((line) => line.voltage.text === '交流220kV').map(lineFeature)),
    )
    const devices: { equipId: string }[] = await shipped('devices.json')
    // An `equipId` that the province lacks becomes `{}` and so fails the comparison. The file may
    // hold fewer devices than the province; the minimum length keeps an empty file from passing.
    const held = new Map(province.devices.map((device) => [device.id, deviceRow(device)]))
    expect(devices.length).toBeGreaterThan(500)
    expect(devices).toEqual(plain(devices.map((row) => held.get(row.equipId) ?? {})))
  })
})
