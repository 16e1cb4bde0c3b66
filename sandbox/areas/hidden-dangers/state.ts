/** Hidden dangers with everything that is kept about them, from the report to the closure. */
import { lazyState, parseJson, timeText, type Fields, type World } from '../../kit'
import { province } from '../../province'
import type { Person, Tower } from '../../province/types'
import { demoDangers } from './demo'
import { dangerTypes } from './library'
import type { Danger } from './types'

export const dangerStatusNames = { 1: '上报审核', 2: '管控中', 3: '闭环审核', 4: '已闭环' }
export const dangerGradeNames: Record<string, string> = { 1: '一般', 2: '严重', 3: '危急' }
export const orderStatusNames = { 0: '中心督察单', 1: '班组整改单', 2: '已完成' }

export const dangersOf = lazyState(demoDangers)
export const dangerById = (world: World, id: string) => dangersOf(world).find((danger) => danger.id === id)

/** The line of its first segment, whose team is responsible for it */
export const lineOfDanger = ({ towers }: Danger) => province.line(towers[0].lineId)!

export const segmentsOf = ({ towers }: Danger) =>
  towers
    .filter((_, index) => index % 2 === 0)
    .map((start, index) => ({ line: province.line(start.lineId)!, start, end: towers[2 * index + 1] }))

/** Whether a tower stands in one of its segments */
export const threatens = (danger: Danger, tower: Tower) =>
  segmentsOf(danger).some(
    ({ line, start, end }) =>
      line.id === tower.lineId && (tower.index - start.index) * (tower.index - end.index) <= 0,
  )

/** The step that closed it */
export const closingOf = ({ status, history }: Danger) => (status === '4' ? history[0] : undefined)

/** The towers in the JSON text of a segment list; undefined unless every segment is complete */
export function towersIn(lineTowerList: string) {
  const towers = (parseJson<Fields[]>(lineTowerList) ?? []).flatMap((segment) =>
    [segment.start_tower_id, segment.end_tower_id].map((id) => province.tower(id)),
  )
  return towers.length && towers.every((tower) => tower !== undefined) ? towers : undefined
}

/** Types, grade and explanation as a form sends them, when they exist and belong together */
export function classificationIn(fields: Fields) {
  const big = dangerTypes.find(({ id }) => id === fields.big_type_id)
  const smallType = big?.smallTypes.find(({ id }) => id === fields.small_type_id)
  if (!big || !smallType || !dangerGradeNames[fields.danger_grade_id]) return
  return {
    bigType: { id: big.id, name: big.name },
    smallType,
    grade: fields.danger_grade_id,
    explanation: fields.hidden_danger_explain ?? '',
  }
}

/** Stores a reported danger and returns it, or returns an error message. */
export function reportDanger(world: World, reporter: Person, fields: Fields, photos: string[]) {
  const towers = towersIn(fields.lineTowerList)
  const classified = classificationIn(fields)
  if (!towers) return '杆段不完整'
  if (!classified) return '隐患分类不存在'
  const at = timeText()
  const danger: Danger = {
    id: world.newId('h'),
    towers,
    reporter,
    reportedAt: at,
    status: '1',
    ...classified,
    flood: fields.flood_control_flag === '1',
    source: '1',
    address: fields.address ?? '',
    photos: photos.map((key) => ({ id: world.newId('f'), key, at })),
    history: [{ kind: '隐患上报', person: reporter, at, content: classified.explanation, photos: [] }],
    cameras: [],
    vouchers: [],
    orders: [],
  }
  dangersOf(world).unshift(danger)
  return danger
}
