/** The choices of the two insulator tests. No service lists the models of insulators or the methods of testing. */
import { numberedOptions, type Level, type PickItem } from '@/app/services/levels'
import { yesNoOptions } from '../prompts'

const fixedLevel = (name: string, options: PickItem[]): Level<never> => ({
  label: `${name}:`,
  title: name,
  unset: '请选择',
  clears: [],
  load: () => options,
})

const grades = numberedOptions(0, ['C1', 'C2', 'C3', 'D1', 'D2', 'E1', 'E2'])

export const saltLevels = {
  model: fixedLevel('绝缘子型号', []),
  charged: fixedLevel('是否带电', yesNoOptions),
  grade: fixedLevel('实测等级', grades),
}

export const zeroLevels = { method: fixedLevel('检测方式', []), zero: fixedLevel('是否零值', yesNoOptions) }
