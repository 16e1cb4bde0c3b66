/** The two lists of how far the patrols have reached each line's towers. */
import type { Fields } from '@/app/services/http'
import { decoded } from '@/app/services/references'
import { usePagedList } from '@/components/loading/paged-list'
import { arrivalPage, type LineArrivalRow } from './api'

/**
 * Reloads when `of` changes. Other changes to `filters` wait for that, or for a pull to refresh: later pages are
 * requested with the first page's filters, so that no line is skipped.
 */
export function useArrivals(pageSize: number, of: () => unknown, filters: () => Fields) {
  let query: Fields = {}
  return usePagedList(
    async (pageNo) => {
      if (pageNo === 1) query = filters()
      const page = await arrivalPage(pageNo, pageSize, query)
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
