/**
 * The filter 数据范围, first row of the list screens' filter sheets: offered by role, and hidden with the first county
 * company that is chosen until the sheet is reset.
 */
import { computed, ref, watch } from 'vue'
import type { Choices, Level } from './levels'
import { mayChooseDataRange, useRole } from './roles'

export const rangeLevel: Level<never> = {
  label: '数据范围',
  clears: [],
  load: () => [
    { text: '不限', value: '' },
    { text: '市公司 ', value: '1' },
    { text: '代运维', value: '2' },
  ],
}

/** The sheet's rows as they are to be shown now; `reset` belongs to the sheet's own. */
export function useDataRange<K extends string>(choices: Choices<K | 'range' | 'county'>) {
  const user = useRole()

  const countyChosen = ref(false)
  watch(
    () => choices.value('county'),
    (county) => county && (countyChosen.value = true),
  )

  const all = Object.keys(choices.levels) as K[]
  return {
    rows: computed(() =>
      mayChooseDataRange(user.value) && !countyChosen.value ? all : all.filter((key) => key !== 'range'),
    ),
    reset: () => void (countyChosen.value = false),
  }
}
