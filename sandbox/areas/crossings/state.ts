import { dayText, lazyState, picker, random } from '../../kit'
import { province } from '../../province'
import type { Line, Tower } from '../../province/types'

/** The entries of the dictionaries, whose codes count from "1" */
export const tensionForms = ['耐耐', '耐直耐', '耐直直耐', '耐直直直耐', '非独立耐张段']
export const crossedObjects = ['高速铁路', '电气化普铁', '非电气化普铁', '高速公路', '重要输电通道']
export const dangerTypes = ['非独立耐张段', '单联绝缘子', '跨越档有接头', '压接质量不良', '未装监测装置']
export const governStates = ['已治理', '未治理']

export const nameIn = (names: string[], code: string) => names[Number(code) - 1] ?? ''

/** A span over a railway, a highway or another important line */
export interface Crossing {
  id: string
  /** As its form was last saved: all values are strings, and any may be empty */
  saved: Saved
  photos: CrossingPhoto[]
  dangers: CrossingDanger[]
}

export type Saved = ReturnType<typeof spanOf> &
  Record<
    'tension_type' | 'construction_date' | 'conductor_type' | 'cross_type' | 'cross_article' | 'remark',
    string
  >

export interface CrossingPhoto {
  id: string
  /** "2" the whole, "1" the side of the small numbers, "0" that of the large ones */
  type: string
  name: string
  key: string
}

export interface CrossingDanger {
  type: string
  /** The day by which it is to be dealt with, and that on which it was, if it was */
  due: string
  done: string
}

export const crossingsOf = lazyState(createCrossings)

export const cityOf = ({ saved }: Crossing) => province.cities.find(({ pmsId }) => pmsId === saved.ywdw_id)
export const voltageOf = ({ saved }: Crossing) =>
  province.voltages.find(({ code }) => code === saved.voltage_code)

/** The cameras on the towers of its tension section */
export function camerasOf({ saved }: Crossing) {
  const [first, last] = [saved.section_start_tower_id, saved.section_end_tower_id].map(province.tower)
  if (!first || !last) return []
  return province.devices.filter(
    ({ type, tower }) =>
      (type === '010' || type === '020') &&
      tower.lineId === first.lineId &&
      tower.index >= first.index &&
      tower.index <= last.index,
  )
}

function spanOf(line: Line, [first, small, big, last]: Tower[]) {
  return {
    ywdw_id: line.city.pmsId,
    county_id: line.county.pmsId,
    group_id: line.team.id,
    line_id: line.id,
    line: line.fullName,
    voltage_code: line.voltage.code,
    section_start_tower_id: first.id,
    section_end_tower_id: last.id,
    section: `${first.number}-${last.number}`,
    start_running_tower_id: small.id,
    start_tower: small.number,
    start_tower_lon: small.lng.toFixed(6),
    start_tower_lat: small.lat.toFixed(6),
    end_running_tower_id: big.id,
    end_tower: big.number,
    end_tower_lon: big.lng.toFixed(6),
    end_tower_lat: big.lat.toFixed(6),
  }
}

/** A crossing whose towers the production system doesn't know */
const unlinked = {
  section_start_tower_id: '',
  section_end_tower_id: '',
  start_running_tower_id: '',
  end_running_tower_id: '',
}

const crossed: Record<string, string[]> = {
  1: ['云泽高铁', '青临城际铁路', '北岭客运专线'],
  2: ['云岚铁路', '柳丰铁路'],
  3: ['安鹿支线', '临江港专用线'],
  4: ['G91云北高速', 'S12青柳高速', 'G86临泽高速', 'S7云汉绕城高速'],
  5: ['云岭西电东送通道', '北川特高压通道'],
}

function conductorOf({ voltage }: Line) {
  const kilovolts = Number(voltage.name.replace(/\D/g, ''))
  if (kilovolts > 500) return '8×JL/G1A-630/45'
  if (kilovolts > 220) return '4×JL/G1A-400/35'
  return kilovolts > 110 ? '2×JL/G1A-400/35' : 'JL/G1A-240/30'
}

/** Most crossings have a camera, so they lie where the line has one. */
function createCrossings(): Crossing[] {
  const rng = random('crossings')
  const pick = picker(rng)
  const watched = new Set(province.devices.filter(({ type }) => type === '010').map(({ tower }) => tower))
  const lines = province.lines.filter(({ since }) => since)

  return lines.flatMap((line) =>
    line.towers
      .filter((tower) => tower.index % 2 && tower.index < line.towers.length - 5)
      .filter((tower) => rng() < (watched.has(tower) ? 0.6 : 0.015))
      .map(({ index }): Crossing => {
        const id = `X${line.id.slice(1)}-${index}`
        const form = pick([1, 2, 2, 3, 3, 4, 5])
        const first = form > 2 ? index - 1 : index
        const kind = pick(['1', '1', '2', '3', '4', '4', '4', '5'])
        const dueIn = Math.floor(rng() * 640) - 520
        const danger = {
          type: form === 5 ? '1' : pick(['2', '3', '4', '5']),
          due: dayText(dueIn),
          done: dueIn < 0 && rng() < 0.7 ? dayText(dueIn - 3) : '',
        }
        return {
          id,
          saved: {
            ...spanOf(
              line,
              [first, index, index + 1, first + form].map((at) => line.towers[at]),
            ),
            tension_type: String(form),
            // Many sections have been rebuilt since.
            construction_date: [line.since, dayText(-Math.floor(rng() * 3000))].sort()[1],
            ...(!watched.has(line.towers[index]) && rng() < 0.3 && unlinked),
            conductor_type: conductorOf(line),
            cross_type: kind,
            cross_article: pick(crossed[kind]),
            remark: pick(['', '', '已改双联绝缘子串', '耐张线夹已做X光检测']),
          },
          photos: ['2', '2', '1', '0']
            .filter(() => rng() < 0.75)
            .map((type, nth) => ({
              id: `${id}-${nth}`,
              type,
              name: `IMG_${index}${nth}.jpg`,
              key: `crossing/${id}-${nth}`,
            })),
          dangers: form === 5 || rng() < 0.6 ? [danger] : [],
        }
      }),
  )
}
