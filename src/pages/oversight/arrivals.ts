/** The two lists of how far the patrols have reached each line's towers. */
import type { Fields } from '@/app/services/http'
import { decoded } from '@/app/services/references'
import { usePagedList } from '@/components/loading/paged-list'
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
        lineName: decoded(row.lineName),
        voltageGrade: decoded(row.voltageGrade),
      })
      return { ...page, rows: page.rows.map(readable) }
    },
    { of, pulled: '' },
  )
}
