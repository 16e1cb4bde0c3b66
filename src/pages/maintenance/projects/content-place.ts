/** Where an item of a project lies: on which line, and there at a typed point, at a tower or between two. */
import { numberedOptions, type Level, type PickItem } from '@/app/services/levels'
import { useChoices } from '@/components/choices/choices'
import { getSectionTower, linesOfUnit, type MaintenanceProject } from './api'
import { named } from './basics'
import type { ContentKind } from './kinds'

/**
 * Serves twice: as the message that goes with the tower lists' need of a line, and as the form's
 * own first check.
 */
const missingLine = '请选择所属线路!'

/**
 * `all` differs from `name` for a single tower: the label reads "杆号:", the choice "所属杆塔".
 */
const towers = (name: string, all = name): Level<'line'> => ({
  label: `${name}:`,
  title: name,
  clears: [],
  all,
  needs: ['line', missingLine],
  load: ({ line }) => getSectionTower(line.value),
})

const CoordinateSystemCodes = numberedOptions(1, ['GCJ02坐标系', 'WGS84坐标系'])

/** Every item sends all of these fields, also those of the other kinds. */
const emptyPlaceFields = {
  sbmc: '',
  geo_type: '3',
  tower_id: '',
  geo: '',
  start_tower_id: '',
  start_tower_name: '',
  end_tower_id: '',
  end_tower_name: '',
}

const emptyInputs = { tower: '', lng: '', lat: '' }

/** Where an item lies, as a part of its form's draft */
export const blankPlace = () => ({
  place: {} as Partial<Record<'line' | 'tower' | 'end' | 'system', PickItem>>,
  ...emptyInputs,
})

export function useContentPlace(
  draft: ReturnType<typeof blankPlace>,
  { place: shape, missingEnd = '请选择终止点!' }: ContentKind,
  project: MaintenanceProject,
) {
  const choices = useChoices(
    {
      line: {
        ...named('所属线路', () => linesOfUnit(project.ywdwId)),
        clears: ['tower', 'end'],
      },
      tower: shape === 'section' ? towers('起始点') : towers('杆号', '所属杆塔'),
      end: towers('终止点'),
      system: { ...named('坐标系', () => CoordinateSystemCodes), all: '请选择' },
    },
    draft.place,
  )

  function checksAndFields() {
    const { line, tower, end, system } = choices.chosen
    // All three shapes are built on each call and `[shape]` picks one, so none may fail on empty
    // input. Longitude comes first in `geo`: lng 120.5 and lat 30.2 give "POINT(120.5 30.2)".
    const { checks, fields } = {
      point: {
        checks: [
          !draft.tower && '请输入杆号!',
          !draft.lat && '请输入纬度!',
          !draft.lng && '请输入经度!',
          !system.value && '请输入坐标系!',
        ],
        fields: { sbmc: draft.tower, geo_type: system.value, geo: `POINT(${draft.lng} ${draft.lat})` },
      },
      tower: { checks: [!tower.value && '请选择杆塔!'], fields: { sbmc: tower.text, tower_id: tower.value } },
      section: {
        checks: [!tower.value && '请选择起始点!', !end.value && missingEnd],
        fields: {
          start_tower_id: tower.value,
          start_tower_name: tower.text,
          end_tower_id: end.value,
          end_tower_name: end.text,
        },
      },
    }[shape]
    // A check that passes is `false`, otherwise it is its message. The shape's fields come last to
    // override the empty ones: a tower item sets `sbmc` and `tower_id` but keeps `geo_type` "3"
    // and an empty `geo`.
    return {
      checks: [!line.value && missingLine, ...checks],
      fields: { ssxl: line.value, ssxlmc: line.text, ...emptyPlaceFields, ...fields },
    }
  }

  // Choices and typed text are emptied separately; assigning into `draft` keeps the object that
  // the form holds.
  function clear() {
    choices.reset()
    Object.assign(draft, emptyInputs)
  }

  return { choices, checksAndFields, clear }
}
