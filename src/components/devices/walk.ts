/**
 * The tower walk: a list with one row per tower, each built from its own requests. It is a loader for `usePagedList`,
 * shown with `<PagedList button="加载更多">`; a page is a few towers, requested strictly one after another.
 *
 *     const list = usePagedList(towerWalk(({ chosen }) => tree.towersOf(chosen), rowOf), { of: () => filter.applied })
 *
 * A tower for which `rowOf` returns nothing, such as one without a device, is skipped. One whose requests fail doesn't
 * stop the walk: it stays in the list with its `failure`, and `again` retries that tower alone.
 */
import { shallowReactive } from 'vue'
import { messageOf } from '@/app/services/http'
import type { Rows } from '../loading/paged-list'
import type { TreeTower } from './tree'

export interface Walked<Row> {
  /** Missing where a failure has left nothing to show */
  row?: Row
  tower?: TreeTower
  failure?: string
  again?(): Promise<void>
}

/** Awaits an optional request: if it fails, the error is recorded and the result is undefined. */
export type Attempt = <T>(request: Promise<T>) => Promise<T | undefined>

export function towerWalk<Row, Args>(
  towersOf: (args: Args) => Promise<TreeTower[]>,
  rowOf: (tower: TreeTower, attempt: Attempt, args: Args) => Promise<Row | undefined>,
  size = 5,
) {
  let latestWalk: Promise<TreeTower[]>

  async function loadTower(tower: TreeTower, args: Args) {
    const walked = shallowReactive<Walked<Row>>({ tower, again })
    async function again() {
      let failure = ''
      const attempt: Attempt = (request) =>
        request.catch((reason) => {
          failure = messageOf(reason)
          return undefined
        })
      const row = await attempt(rowOf(tower, attempt, args))
      Object.assign(walked, { row, failure })
    }
    await again()
    return walked
  }

  return async (pageNo: number, args: Args): Promise<Rows<Walked<Row>>> => {
    if (pageNo === 1) latestWalk = towersOf(args)
    const thisWalk = latestWalk
    const towers = await thisWalk
    const rows: Walked<Row>[] = []
    for (const tower of towers.slice((pageNo - 1) * size, pageNo * size)) {
      if (thisWalk !== latestWalk) break
      rows.push(await loadTower(tower, args))
    }
    return { rows: rows.filter(({ row, failure }) => row || failure), last: pageNo * size >= towers.length }
  }
}

/** A page of an ordinary list in the same form, for a screen that shows both kinds */
export const asWalked = <From, Row>(page: Rows<From>, rowOf: (from: From) => Row): Rows<Walked<Row>> => ({
  ...page,
  rows: page.rows.map((from) => ({ row: rowOf(from) })),
})
