/** What the endpoints of detection and grounding share. */
import { timeText, type Fields, type World } from '../../kit'
import type { Tower } from '../../province/types'
import { defectsOf } from '../defects/state'
import { converted, lineOf, type GroundTest } from './state'

/**
 * The order matters: a leg's position here is its index in ohms and in the converted values.
 */
const legs = [...'abcd']

/**
 * A leg left blank is stored as '', which keeps the other legs in their places.
 */
export const groundTestIn = (fields: Fields, photos: string[]): GroundTest => ({
  at: timeText(),
  summary: fields.remark,
  photos,
  weather: fields.weather,
  coefficient: fields.seasonCoefficient,
  ohms: legs.map((leg) => fields[`leftAffterReal${leg}`] ?? ''),
})

/**
 * Uses the form's own field names, with each typed reading beside its converted value: '12' with
 * coefficient '1.3' gives 15.6, and an unreadable one gives null.
 */
export function resistances(test: GroundTest) {
  const values = converted(test)
  return {
    weather: test.weather,
    seasonCoefficient: test.coefficient,
    checkTime: test.at,
    ...Object.fromEntries(
      legs.flatMap((leg, at) => [
        [`leftAffterReal${leg}`, test.ohms[at]],
        [`leftAffterConvert${leg}`, values[at]],
      ]),
    ),
  }
}

/**
 * The tower may come as startTowerId or towerId; the second counts only when the first is
 * undefined. Empty filters let everything pass.
 */
export function isAt(one: { tower: Tower }, { voltageId, lineId, towerId, startTowerId = towerId }: Fields) {
  const line = lineOf(one)
  return (
    (!voltageId || line.voltage.code === voltageId) &&
    (!lineId || line.id === lineId) &&
    (!startTowerId || one.tower.id === startTowerId)
  )
}

/** Sets the source of the defects in a comma-separated list of ids. */
export function noteOrigin(world: World, ids: string | null | undefined, type: '4' | '5', id: string) {
  // Without ids nothing is looped over. Matching defects lose their earlier source, and unknown
  // ids are ignored.
  for (const defect of ids ? defectsOf(world) : [])
    if (ids?.split(',').includes(defect.id)) defect.source = { type, id }
}
