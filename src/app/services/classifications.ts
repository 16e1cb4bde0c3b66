/**
 * How defects and hidden dangers are classified, as levels of choices: each kind has a library, a tree that is read
 * one level at a time.
 */
import type { Level, PickItem } from './levels'
import { options, patrolRows, types, type Lookup } from './lookups'

/** Loads a list of defect types, such as `getDefectType`. */
export const defectTypes = async (path: string, lookupOptions?: Lookup) =>
  options(await patrolRows(`appDefectCommon/${path}`, {}, lookupOptions), 'name', 'typeValue')

/** Part, place, description and grade of a defect. Read by POST, the tree's root has no name. */
export function defectLevels(lookupOptions: Lookup) {
  const library = async (level: number, parentId: string) =>
    options(
      await patrolRows('appDefectCommon/getDefetLibrary', { level, parentId }, lookupOptions),
      'name',
      'id',
    )
  return {
    part: {
      label: '缺陷部件',
      clears: ['place', 'description'],
      load: () => library(1, lookupOptions.method === 'GET' ? '0' : ''),
    },
    place: {
      label: '缺陷部位',
      clears: ['description'],
      needs: ['part', '请选择缺陷部件'],
      load: ({ part }) => library(2, part.value),
    },
    description: {
      label: '缺陷描述',
      clears: [],
      needs: ['place', '请选择缺陷部位'],
      load: ({ place }) => library(3, place.value),
    },
    grade: { label: '缺陷等级', clears: [], load: () => defectTypes('getDefectGrade', lookupOptions) },
  } satisfies Record<string, Level<'part' | 'place' | 'description' | 'grade'>>
}

type DefectKind = Record<'part' | 'place' | 'description' | 'grade', PickItem>

/** Returns the message for the first missing input in a defect's classification, or an empty string. */
export function missingInDefect({ part, place, description, grade }: DefectKind) {
  if (!part.value) return '请选择缺陷部件'
  if (!place.value) return '请选择缺陷部位'
  if (!description.value) return '请选择缺陷描述'
  if (!grade.value) return '请选择缺陷等级'
  return ''
}

/** The classification as request fields */
export const defectFields = ({ part, place, description, grade }: DefectKind) => ({
  defectGradeId: grade.value,
  defectrGradeName: grade.text,
  defectPartId: part.value,
  defectPartName: part.text,
  defectPlaceId: place.value,
  defectPlaceName: place.text,
  defectDescribeId: description.value,
  defectDescribeName: description.text,
})

const dangerTypes = async (parentId: string) =>
  options(await patrolRows('common/dropdown/dangerLibrary', { parentId }), 'name', 'id')

/** Big and small type and grade of a hidden danger, and whether it matters for flood control: "1" or "0" once chosen */
export const dangerLevels = {
  big: { label: '隐患大类', clears: ['small'], load: () => dangerTypes('0') },
  small: {
    label: '隐患小类',
    clears: [],
    needs: ['big', '请选择隐患大类'],
    load: ({ big }: { big: PickItem }) => dangerTypes(big.value),
  },
  grade: {
    label: '隐患等级',
    clears: [],
    load: () => types('getHiddenDangerLevel'),
  },
  flood: {
    label: '防汛隐患',
    clears: [],
    unset: '否',
    empties: 'search',
    load: () => [
      { text: '是', value: '1' },
      { text: '否', value: '0' },
    ],
  },
} satisfies Record<string, Level<'big' | 'small' | 'grade' | 'flood'>>

type DangerKind = Record<'big' | 'small' | 'grade', PickItem>

/** Returns the message for the first missing input in a hidden danger's classification, or false. */
export const missingInDanger = ({ big, small, grade }: DangerKind) =>
  (!big.value && '请选择隐患大类') || (!small.value && '请选择隐患小类') || (!grade.value && '请选择隐患等级')

/** The classification as request fields */
export const dangerFields = ({ big, small, grade }: DangerKind) => ({
  big_type_id: big.value,
  big_type_name: big.text,
  small_type_id: small.value,
  small_type_name: small.text,
  danger_grade_id: grade.value,
  danger_grade_name: grade.text,
})
