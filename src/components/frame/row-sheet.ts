/**
 * A row of a list that is opened in a sheet. The row stays while the sheet slides away.
 *
 *     <Sheet v-if="detail.row" v-model:show="detail.show" title="详情">{{ detail.row.name }}</Sheet>
 */
import { shallowReactive } from 'vue'

export function useRowSheet<T>() {
  const sheet = shallowReactive({
    show: false,
    row: undefined as T | undefined,
    open(row: T): void {
      Object.assign(sheet, { row, show: true })
    },
  })
  return sheet
}
