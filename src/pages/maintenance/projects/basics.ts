/** A project's basic data: what can be chosen, in the two forms and in the filters, and how it is checked and sent. */
import type { Days } from '@/app/services/dates'
import type { Level, PickItem } from '@/app/services/levels'
import { dictionary, units } from '@/app/services/lookups'
import { constructionUnits, ProjectDictCodes, type MaintenanceProject } from './api'

/** A choice that depends on no other, and shows its own name until it is made */
export const named = (name: string, load: () => PickItem[] | Promise<PickItem[]>): Level<never> => ({
  label: `${name}:`,
  title: name,
  all: name,
  clears: [],
  load,
})

const entries = (list: keyof typeof ProjectDictCodes) => () =>
  dictionary(ProjectDictCodes[list], { as: 'multipart' })

export const supervisors = entries('supervisor')
export const funders = entries('funding')

export const basicLevels = {
  unit: named('运维单位', () => units('id')),
  type: named('工程类型', entries('type')),
  builder: named('施工单位', constructionUnits),
  cross: { ...named('是否跨越', entries('cross')), all: '跨越点' },
  funding: named('出资单位', funders),
  supervisor: named('监理单位', supervisors),
}

export const filterLevels = {
  unit: { ...basicLevels.unit, label: '运维单位：' },
  type: { ...basicLevels.type, label: '工程类型：' },
}
export const noDays = { days: undefined as Days | undefined }

type Chosen = Record<keyof typeof basicLevels, PickItem>

/** The checks of the required fields */
export const missingInBasics = (name: string, { unit, type, builder }: Chosen) => [
  !unit.value && '请选择运维单位!',
  !name && '请输入工程名称!',
  !type.value && '请选择工程类型!',
  !builder.value && '请选择施工单位!',
]

export const basicFields = (name: string, { unit, type, builder, cross, supervisor }: Chosen) => ({
  ywdwId: unit.value,
  ywdwName: unit.text,
  engineerName: name,
  engineerType: type.value,
  constructUnit: builder.text,
  constructUnitId: builder.value,
  isCross: cross.value,
  supervisionUnit: supervisor.value,
})

const tones: Record<string, string> = { 未开工: 'var(--gone)', 未完成: 'var(--serious)' }

/** The colour of a project's progress, where it differs from its label's default colour */
export const progressTone = ({ engineerProgress }: MaintenanceProject) => tones[engineerProgress ?? '']
