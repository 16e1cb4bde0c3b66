/** Hidden dangers and what belongs to them, in the service's format. */
import type { Context } from 'hono'
import { dayText, leaderOf, pictureUrl, teamName } from '../../kit'
import { closingOf, dangerGradeNames, dangerStatusNames, lineOfDanger, segmentsOf } from './state'
import type { Danger, Step, Voucher } from './types'

/**
 * The keys must be the same characters as in the pattern in escaped; one that is only in the
 * pattern would be replaced by "undefined".
 */
const htmlEntities = { '±': '&plusmn;', '≤': '&le;', '≥': '&ge;' }

/** The service stores some characters as HTML entities, as a web form once sent them. */
export const escaped = (text = '') =>
  text.replace(/[±≤≥]/g, (character) => htmlEntities[character as keyof typeof htmlEntities])

/**
 * Writes each segment as line name, first tower and last tower, so numbers 12 and 15 give "12-15"
 * after the name. Segments are joined by a full-width comma.
 */
const lineTowerName = (danger: Danger) =>
  segmentsOf(danger)
    .map(({ line, start, end }) => `${escaped(line.fullName)}${start.number}-${end.number}`)
    .join('，')

/**
 * Company, team and responsible person come from the line of the first segment, even if the danger
 * reaches other lines. The two solve fields are undefined until the status is "4".
 */
export function dangerRecord(danger: Danger) {
  const line = lineOfDanger(danger)
  return {
    id: danger.id,
    danger_status: danger.status,
    danger_status_desc: dangerStatusNames[danger.status],
    big_type_id: danger.bigType.id,
    big_type_name: danger.bigType.name,
    small_type_id: danger.smallType.id,
    small_type_name: danger.smallType.name,
    danger_grade_id: danger.grade,
    danger_grade_name: dangerGradeNames[danger.grade],
    flood_control_flag: danger.flood ? '是' : '否',
    hidden_danger_explain: escaped(danger.explanation),
    lineTowerName: lineTowerName(danger),
    company_id: line.city.id,
    company_name: line.city.name,
    duty_dept_id: line.team.id,
    duty_dept_name: line.team.name,
    duty_user_name: leaderOf(line).name,
    address: danger.address,
    discover_time: danger.reportedAt,
    discover_user_name: danger.reporter.name,
    solve_time: closingOf(danger)?.at,
    solve_user_name: closingOf(danger)?.person.name,
  }
}

export const filesAt = (c: Context, keys: string[]) => keys.map((key) => ({ file_path: pictureUrl(c, key) }))

/**
 * Cuts the time to 16 characters, which drops the seconds from a text like "YYYY-MM-DD hh:mm:ss".
 * Kind and photos are left out, so callers add them under the field names of their own endpoint.
 */
export const stepRecord = ({ person, at, content }: Step) => ({
  dispose_user_name: person.name,
  dispose_dept_name: teamName(person),
  dispose_time: at.slice(0, 16),
  dispose_content: content,
})

/**
 * Spreads the payee into the record, so its fields stand beside the id. Trees and photos are left
 * to the caller.
 */
export const voucherRecord = ({ id, number, at, person, payee }: Voucher) => ({
  id,
  rectify_no: number,
  report_time: at.slice(0, 10),
  manager_name: person.name,
  ...payee,
})

/** The number of a voucher or an order that is created now, after the `earlier` ones */
export const nextNumber = (letters: string, earlier: unknown[]) =>
  `${letters}${dayText().replaceAll('-', '')}${String(earlier.length + 1).padStart(3, '0')}`
