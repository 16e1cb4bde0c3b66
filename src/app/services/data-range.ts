/**
 * The filter 数据范围, first row of the list screens' filter sheets. Only some roles get it, and once a county company is
 * chosen it is hidden until the sheet is reset.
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

/** Returns the rows that the sheet shows now. Call `reset` when the sheet is reset. */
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
    reset() {
      countyChosen.value = false
    },
  }
}
