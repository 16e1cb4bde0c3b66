import { dayText, lazyState, picker, random, timeText, type World } from '../../kit'
import { province } from '../../province'
import type { Person, Tower } from '../../province/types'
import { kinds, type Entry } from './library'

/** A defect. Its statuses: "1" 上报审核, "2" 消缺中, "3" 消缺审核, "4" 已消缺 */
export interface Defect {
  id: string
  tower: Tower
  reporter: Person
  reportedAt: string
  status: '1' | '2' | '3' | '4'
  /** "1" 一般, "2" 严重, "3" 危急 */
  grade: string
  part: Entry
  place: Entry
  description: Entry
  explanation: string
  /** Stored picture keys */
  photos: string[]
  /** "1" a patrol record, "4" a detection task, "5" a grounding check */
  source: { type: string; id: string }
  /** Given when the report is archived */
  type: string
  /** What was done about it, latest first */
  history: Step[]
  repair?: Repair
}

export interface Step {
  person: Person
  at: string
  content: string
  photos: string[]
}

export const statusNames = { 1: '上报审核', 2: '消缺中', 3: '消缺审核', 4: '已消缺' }
export const gradeNames: Record<string, string> = { 1: '一般', 2: '严重', 3: '危急' }
export const typeNames: Record<string, string> = { 1: '本体缺陷', 2: '附属设施缺陷', 3: '外部隐患' }
export const sourceNames: Record<string, string> = {
  1: '巡视发现',
  2: '无人机巡视',
  3: '在线监测',
  4: '检测发现',
  5: '接地检查',
}

/** The work that repairs a defect: "0" to be done, "1" to be audited, "2" done */
export interface Repair {
  id: string
  person: Person
  createdAt: string
  status: '0' | '1' | '2'
  history: Step[]
}

export const defectsOf = lazyState(createDefects)

export const lineOf = ({ tower }: Defect) => province.line(tower.lineId)!

type Report = Pick<
  Defect,
  'tower' | 'reporter' | 'grade' | 'part' | 'place' | 'description' | 'explanation' | 'photos'
>

/** Stores a newly reported defect, which then waits for its audit, and returns it. */
export function reportDefect(world: World, report: Report) {
  const defect: Defect = {
    id: world.newId('d'),
    tower: report.tower,
    reporter: report.reporter,
    reportedAt: timeText(),
    status: '1',
    grade: report.grade,
    part: report.part,
    place: report.place,
    description: report.description,
    explanation: report.explanation,
    photos: report.photos,
    source: { type: '1', id: '' },
    type: '',
    history: [],
  }
  defectsOf(world).unshift(defect)
  return defect
}

/** Some defects on every line: what is done lies months back, what waits for somebody is fresh. */
function createDefects(): Defect[] {
  const rng = random('defects')
  const pick = picker(rng)
  const found: Defect[] = []
  for (const line of province.lines) {
    const company = province.people.filter(({ city }) => city === line.city)
    const team = company.filter((person) => person.team === line.team)
    const leader = team.find(({ role }) => role === 'ZYBZ')!
    const auditor = company.find(({ role }) => role === 'DSGSSDLD')!
    for (let left = 3 + Math.floor(rng() * 5); left > 0; left--) {
      const { example, ...kind } = pick(kinds)
      const status = pick(['1', '2', '2', '2', '3', '4', '4', '4', '4'] as const)
      const age = { 1: 0.2, 2: 3, 3: 9, 4: 20 }[status] + rng() * { 1: 3, 2: 90, 3: 12, 4: 150 }[status]
      // Whatever was done followed the report within weeks.
      const span = Math.min(age, 20)
      const id = `D${String(found.length + 1).padStart(4, '0')}`
      const worker = pick(team)
      const type = kind.part.name === '附属设施' ? '2' : '1'
      const done = (share: number, person: Person, content: string, photos = 0): Step => ({
        person,
        at: ago(age - span * share),
        content,
        photos: Array.from({ length: photos }, (_, index) => `defect/${id}-${share}-${index}`),
      })
      found.push({
        id,
        tower: pick(line.towers),
        reporter: worker,
        reportedAt: ago(age),
        status,
        part: kind.part,
        place: kind.place,
        description: kind.description,
        grade: kind.grade,
        explanation: example,
        photos: Array.from({ length: 1 + Math.floor(rng() * 3) }, (_, index) => `defect/${id}-${index}`),
        source: { type: pick(['1', '1', '1', '2', '4']), id: '' },
        type: status === '1' ? '' : type,
        history: [
          status === '4' && done(0.7, auditor, '现场照片清楚，同意消缺。'),
          status > '2' && done(0.6, worker, `${kind.part.name}已处理，复查合格。`, 2),
          status > '1' && rng() < 0.6 && done(0.3, worker, '已到现场核实，材料已备齐。', 1),
          status > '1' && done(0.1, leader, '情况属实，已归档，请安排消缺。'),
        ].filter((step) => step !== false),
        repair: status > '1' && rng() < 0.5 ? repairOf(id, status, worker, done) : undefined,
      })
    }
  }
  return found
}

/** Work on what is being eliminated waits for the team or for its audit; later it is done. */
function repairOf(
  id: string,
  status: Defect['status'],
  person: Person,
  done: (share: number, person: Person, content: string, photos: number) => Step,
): Repair {
  const waits = status === '2' && Number(id.slice(1)) % 3 > 0
  const statusAfterWork = status === '2' ? '1' : '2'
  return {
    id: `R${id.slice(1)}`,
    person,
    createdAt: done(0.15, person, '', 0).at,
    status: waits ? '0' : statusAfterWork,
    history: waits ? [] : [done(0.5, person, '已更换并紧固，现场清理完毕。', 2)],
  }
}

const days = new Map<number, string>()
const dayAgo = (age: number) => days.get(age) ?? days.set(age, dayText(-age)).get(age)!

/** So many days ago, in working hours; today a few hours ago at most */
function ago(age: number) {
  if (age < 1) return timeText(-age / 8)
  const minutes = Math.floor((18 - (age % 1) * 10) * 60)
  const pad = (value: number) => String(value).padStart(2, '0')
  return `${dayAgo(Math.floor(age))} ${pad(Math.floor(minutes / 60))}:${pad(minutes % 60)}:${pad(minutes % 53)}`
}
