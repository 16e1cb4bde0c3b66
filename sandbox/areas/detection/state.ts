import { dayText, leaderOf, lazyState, picker, random, timeText } from '../../kit'
import { province } from '../../province'
import type { Line, Person, Tower, Unit } from '../../province/types'

/** "1" infrared, "2" grounding resistance */
export type Kind = '1' | '2'
export const kindNames = { 1: '红外检测', 2: '接地检测' }

export type Result = '1' | '2' | '3'
export const resultNames = { 1: '正常', 2: '异常', 3: '无法测量' }

export const sites = ['导线耐张线夹', '导线接续管', '引流板', '跳线并沟线夹', '地线线夹', '复合绝缘子端部']

export interface Plan {
  id: string
  kind: Kind
  line: Line
  /** The city company that made it */
  company: Unit | null
  start: string
  end: string
  tasks: Task[]
}

/** One tower of a plan */
export interface Task {
  id: string
  plan: Plan
  tower: Tower
  /** null while it waits in the pool */
  tester: Person | null
  record?: GroundTest | InfraredTest
}

interface Test {
  at: string
  summary: string
  photos: string[]
}

/** Values are the texts that were typed. */
export interface GroundTest extends Test {
  weather: string
  coefficient: string
  /** Ohms at the legs A to D */
  ohms: string[]
}

export interface InfraredTest extends Test {
  ambient: string
  readings: { site: string; linker: string; line: string }[]
}

/** Work on a tower's grounding, given to somebody, who reports it */
export interface Work<Report> {
  id: string
  tower: Tower
  executor: Person
  report?: {
    at: string
    basePhotos: string[]
    sitePhotos: string[]
    suggestion: string
    remark: string
  } & Report
}

export interface Excavation extends Work<{ conclusion: string; result: Result }> {
  position: string
  depth: string
}

export interface Rectification extends Work<object> {
  content: string
  excavation?: Excavation
  retest?: GroundTest & { id: string }
}

export const concerns = ({ city }: Person, { company }: Plan) => !city || city === company

export const lineOf = ({ tower }: { tower: Tower }) => province.line(tower.lineId)!

// --- Verdicts

/** Ohms that a tower's grounding is designed for */
export const designValue = 15

/** Each leg's resistance converted to the worst season; null where no number was read */
export const converted = ({ ohms, coefficient }: GroundTest) =>
  ohms.map((read) => {
    const value = parseFloat(read) * parseFloat(coefficient)
    return Number.isFinite(value) ? Number(value.toFixed(2)) : null
  })

/** How much warmer a connector is than its conductor: in degrees, and in percent of its own rise above the air */
export function overheating({ ambient }: InfraredTest, { linker, line }: InfraredTest['readings'][number]) {
  const degrees = Number(linker) - Number(line)
  const rise = Number(linker) - Number(ambient)
  return { degrees, percent: rise > 0 ? (degrees / rise) * 100 : 0 }
}

export function resultOf(test: GroundTest | InfraredTest): Result {
  if ('readings' in test) return test.readings.some((one) => overheating(test, one).degrees > 10) ? '2' : '1'
  const values = converted(test).filter((value) => value !== null)
  if (!values.length) return '3'
  return values.some((value) => value > designValue) ? '2' : '1'
}

// --- Demo data

const teamOf = (line: Line) => province.people.filter(({ team }) => team === line.team)

/** In the working hours of a past day */
const earlier = (days: number, rng: () => number) =>
  `${dayText(-days)} ${timeText(0, new Date(2020, 0, 1, 9).getTime() + rng() * 7 * 3_600_000).slice(11)}`

/** Mostly normal, sometimes too high, rarely not measurable */
function groundOutcome(roll: number, rng: () => number): [ohms: number, summary: string] {
  if (roll < 0.06) return [NaN, '塔基位于水田，积水较深，本次无法测量。']
  if (roll < 0.2) return [15, '接地电阻超过设计值，建议开挖检查。']
  return [4 + rng() * 4, '四腿接地电阻均在设计值以内，引下线连接良好。']
}

function groundTest(id: string, at: string, rng: () => number, roll = rng()): GroundTest {
  const [base, summary] = groundOutcome(roll, rng)
  const ohms = [...'ABCD'].map(() => (base ? (base + rng() * 2).toFixed(1) : ''))
  return {
    at,
    summary,
    photos: [`detection/${id}-0`, `detection/${id}-1`],
    weather: '晴',
    coefficient: '1.3',
    ohms,
  }
}

function infraredTest(id: string, at: string, rng: () => number): InfraredTest {
  const ambient = 12 + Math.round(rng() * 14)
  const hot = rng() < 0.15
  const readings = sites.slice(0, 3).map((site, index) => {
    const line = ambient + 5 + rng() * 3
    const linker = line + (hot && !index ? 14 + rng() * 12 : rng() * 2)
    return { site, line: line.toFixed(1), linker: linker.toFixed(1) }
  })
  const summary = hot ? '耐张线夹明显发热，建议安排紧固处理。' : '各连接点温度正常，未见发热。'
  return { at, summary, photos: [`detection/${id}-0`], ambient: String(ambient), readings }
}

/** Every line has a running plan of each kind, and one that is over or still to come. Latest first. */
export const plansOf = lazyState((): Plan[] =>
  province.lines.flatMap((line, order) => {
    const rng = random(`detection ${line.id}`)
    const team = teamOf(line)
    const running = () => -8 - Math.floor(rng() * 6)
    const other: [Kind, number] = [order % 4 < 2 ? '1' : '2', order % 2 ? 12 : -60]
    const starts: [Kind, number][] = [['1', running()], ['2', running()], other]
    return starts.map(([kind, start], index) => {
      const id = `JC${line.id}-${index}`
      const plan: Plan = {
        id,
        kind,
        line,
        company: line.city,
        start: dayText(start),
        end: dayText(start + 30),
        tasks: [],
      }
      plan.tasks = line.towers.slice(index * 4, index * 4 + 10).map((tower, at) => {
        const done = start < -30 || (start < 0 && at < 4)
        const task: Task = { id: `${id}-${at}`, plan, tower, tester: done || at < 7 ? team[at % 2] : null }
        if (done)
          task.record = (kind === '1' ? infraredTest : groundTest)(
            task.id,
            earlier(-start - 2 * at - 1, rng),
            rng,
          )
        return task
      })
      return plan
    })
  }),
)

/** On every line a grounding at each step of the way, from the order to dig to the retest. Latest first. */
export const groundWorkOf = lazyState(() => {
  const excavations: Excavation[] = []
  const rectifications: Rectification[] = []
  for (const line of province.lines) {
    const rng = random(`grounding ${line.id}`)
    const pick = picker(rng)
    const executor = teamOf(line).find((person) => person !== leaderOf(line))!
    const reported = (id: string, days: number, suggestion: string) => ({
      at: earlier(days, rng),
      basePhotos: [`grounding/${id}-base`],
      sitePhotos: [`grounding/${id}-0`, `grounding/${id}-1`],
      suggestion,
      remark: '已回填夯实，现场清理完毕。',
    })
    for (const [age, step] of ['ordered', 'sound', 'corroded', 'rectifying', 'retested'].entries()) {
      const [id, tower, sound] = [`KW${line.id}-${age}`, pick(line.towers), step === 'sound']
      const excavation: Excavation = { id, tower, executor, position: '接地装置', depth: '60cm' }
      excavations.push(excavation)
      if (step === 'ordered') continue
      excavation.report = {
        ...reported(id, age * 6, sound ? '按周期继续检查。' : '更换锈蚀的接地体。'),
        conclusion: sound ? '接地体镀锌层完好，埋深符合要求。' : '接地体锈蚀严重，截面不足原来的八成。',
        result: sound ? '1' : '2',
      }
      if (sound || step === 'corroded') continue
      const item: Rectification = {
        id: `ZG${line.id}-${age}`,
        tower,
        executor,
        excavation,
        content: '更换锈蚀接地体，加装两根水平射线。',
      }
      rectifications.push(item)
      if (step !== 'retested') continue
      item.report = reported(item.id, 8, '雨季后复查接地电阻。')
      item.retest = { id: `FC${line.id}`, ...groundTest(item.id, item.report.at, rng, 1) }
    }
  }
  return { excavations, rectifications }
})
