/**
 * The tower walk: a list with one row a tower, each made from requests of its own. It is a loader for `usePagedList`,
 * shown with `<PagedList button="加载更多">`; a page is a few towers, asked strictly one after another.
 *
 *     const list = usePagedList(towerWalk(({ chosen }) => tree.towersOf(chosen), rowOf), { of: () => filter.applied })
 *
 * A tower for which `rowOf` returns nothing, say one without a device, is passed over. One whose requests fail
 * doesn't stop the walk: it stays in the list with its `failure`, and `again` asks for that tower alone.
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

/** Waits for a request that the row can do without: its failure is noted, and it answers nothing. */
export type Attempt = <T>(request: Promise<T>) => Promise<T | undefined>

export function towerWalk<Row, Asked>(
  towersOf: (asked: Asked) => Promise<TreeTower[]>,
  rowOf: (tower: TreeTower, attempt: Attempt, asked: Asked) => Promise<Row | undefined>,
  size = 5,
) {
  let current: Promise<TreeTower[]>

  async function stopAt(tower: TreeTower, asked: Asked) {
    const stop = shallowReactive<Walked<Row>>({ tower, again })
    async function again() {
      let failure = ''
      const attempt: Attempt = (request) => request.catch((reason) => void (failure = messageOf(reason)))
      const row = await attempt(rowOf(tower, attempt, asked))
      Object.assign(stop, { row, failure })
    }
    await again()
    return stop
  }

  return async (pageNo: number, asked: Asked): Promise<Rows<Walked<Row>>> => {
    if (pageNo === 1) current = towersOf(asked)
    const mine = current
    const towers = await mine
    const rows: Walked<Row>[] = []
    for (const tower of towers.slice((pageNo - 1) * size, pageNo * size)) {
      if (mine !== current) break
      rows.push(await stopAt(tower, asked))
    }
    return { rows: rows.filter(({ row, failure }) => row || failure), last: pageNo * size >= towers.length }
  }
}

/** A page of an ordinary list in the same form, for a screen that shows both kinds */
export const asWalked = <From, Row>(page: Rows<From>, rowOf: (from: From) => Row): Rows<Walked<Row>> => ({
  ...page,
  rows: page.rows.map((from) => ({ row: rowOf(from) })),
})
