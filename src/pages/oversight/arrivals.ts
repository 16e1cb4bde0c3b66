/** The two lists of how far the patrols have reached each line's towers. */
import type { Fields } from '@/app/services/http'
import { usePagedList } from '@/components/paged-list'
import { plusMinus } from '../defects/statistics'
import { arrivalPage, type LineArrivalRow } from './api'

/**
 * Starts over when what it is `of` changes. The rest of `narrowed` waits for that, or for a pull: later pages are asked
 * as the first one was, so that no line is skipped.
 */
export function useArrivals(pageSize: number, of: () => unknown, narrowed: () => Fields) {
  let asked: Fields = {}
  return usePagedList(
    async (pageNo) => {
      if (pageNo === 1) asked = narrowed()
      const page = await arrivalPage(pageNo, pageSize, asked)
      const readable = (row: LineArrivalRow) => ({
        ...row,
        lineName: plusMinus(row.lineName),
        voltageGrade: plusMinus(row.voltageGrade),
      })
      return { ...page, rows: page.rows.map(readable) }
    },
    { of, pulled: '' },
  )
}
