/*
 * Generates hidden dangers for the province's lines and passes the generator to ledger, whose
 * result is exported as dangersOf. For each line it draws how many dangers there are, then for
 * each of those a start tower, a type and a status. The reporter comes from the line's own team,
 * and the small type and the remark are taken from the chosen big type, so the parts of one danger
 * agree. The status also sets how far back the report lies.
 */
import { ledger, picker, random, timeText } from '../../kit'
import { province } from '../../province'
import type { Person, Tower } from '../../province/types'
import { dangerTypes } from './library'

/** A hidden danger: "1" 上报审核, "2" 管控中, "3" 闭环审核, "4" 已闭环 */
export interface Danger {
  id: string
  /** The towers of its segment, at least the first */
  towers: Tower[]
  reporter: Person
  reportedAt: string
  status: '1' | '2' | '3' | '4'
  grade: string
  bigType: { id: string; name: string }
  smallType: { id: string; name: string }
  explanation: string
}

export const dangerStatusNames = { 1: '上报审核', 2: '管控中', 3: '闭环审核', 4: '已闭环' }
export const dangerGradeNames: Record<string, string> = { 1: '一般', 2: '严重', 3: '危急' }

/**
 * The keys must equal the names of the big types in the library, because a remark is looked up by
 * bigType.name.
 */
const remarks: Record<string, string[]> = {
  机械碰线: ['线路下方土方施工，已签安全告知书', '边线外 20 m 有作业机械，已设限高标识'],
  异物短路: ['大风天气易被卷起，已要求加固', '距边线约 15 m，已告知户主清理'],
  树竹放电: ['距下导线约 6 m，年内需修剪', '长势较快，已列入修剪计划'],
  钓鱼碰线: ['已设禁止垂钓标识', '周末垂钓人员较多，已联系管理单位'],
  通道火灾: ['距杆塔约 10 m，已联系村委清理', '祭扫期间安排蹲守'],
}

/** One or two on most lines: the closed ones lie weeks back. */
function createDangers(): Danger[] {
  const chance = random('hidden dangers')
  const pick = picker(chance)
  // Milliseconds of today at 08:00 local time. With chance() below 1, adding up to 33,000,000 ms
  // (9 h 10 min) keeps a report before 17:10.
  const eight = new Date().setHours(8, 0, 0, 0)
  return province.lines.flatMap((line) => {
    const team = province.people.filter((person) => person.team === line.team)
    return Array.from({ length: Math.floor(chance() * 4) }, (_, index): Danger => {
      // Stops one tower short of the end so that slice(start, start + 2) finds a pair: with 10
      // towers, start is at most 8.
      const start = Math.floor(chance() * (line.towers.length - 1))
      const bigType = pick(dangerTypes)
      // The status also scales the age: for "4" a draw of 0.5 gives 60 * 0.7 = 42, for "1" it
      // gives 1.4, rounded up to 2.
      const status = pick(['1', '2', '2', '2', '3', '4'] as const)
      return {
        id: `H${line.id.slice(1)}${index + 1}`,
        towers: line.towers.slice(start, start + 2),
        reporter: pick(team),
        reportedAt: timeText(
          -Math.ceil({ 1: 2, 2: 15, 3: 30, 4: 60 }[status] * (0.2 + chance())),
          eight + chance() * 33_000_000,
        ),
        status,
        grade: pick(['1', '1', '1', '2', '2', '3']),
        bigType: { id: bigType.id, name: bigType.name },
        smallType: pick(bigType.smallTypes),
        explanation: pick(remarks[bigType.name]),
      }
    })
  })
}

export const dangersOf = ledger(createDangers)
