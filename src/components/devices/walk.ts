/**
 * The tower walk: a list with one row per tower, each built from its own requests. It is a loader for `usePagedList`,
 * shown with `<PagedList button="加载更多">`. The towers are requested strictly one after another, a few at a time; each
 * is shown as soon as it has answered. While the user is on another screen the walk rests.
 *
 *     const list = usePagedList(towerWalk(({ chosen }) => tree.towersOf(chosen), rowOf), { of: () => filter.applied })
 *
 * A tower for which `rowOf` returns nothing, such as one without a device, is skipped. One whose requests fail doesn't
 * stop the walk: it stays in the list with its `failure`, and `again` retries that tower alone.
 */
import { shallowReactive, watch } from 'vue'
import { messageOf } from '@/app/services/http'
import { useVisit } from '@/app/services/visit'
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
  const visit = useVisit()
  let towers: Promise<TreeTower[]>

  /** Resolves at once while the screen is shown, otherwise when the user returns to it, if ever. */
  const shown = async () =>
    visit.shown || new Promise((resolve) => watch(() => visit.shown, resolve, { once: true }))

  async function loadTower(tower: TreeTower, args: Args) {
    const walked = shallowReactive<Walked<Row>>({ tower, again })
    async function again() {
      let failure = ''
      const attempt: Attempt = async (request) => {
        const result = await request.catch((reason) => {
          failure = messageOf(reason)
          return undefined
        })
        await shown()
        return result
      }
      const row = await attempt(rowOf(tower, attempt, args))
      Object.assign(walked, { row, failure })
    }
    await again()
    return walked
  }

  /** A page is one tower. */
  return async (pageNo: number, args: Args): Promise<Rows<Walked<Row>>> => {
    if (pageNo === 1) towers = towersOf(args)
    const all = await towers
    const walked = all.length ? await loadTower(all[pageNo - 1], args) : {}
    return {
      rows: walked.row || walked.failure ? [walked] : [],
      last: pageNo >= all.length,
      goesOn: pageNo % size > 0,
    }
  }
}

/** A page of an ordinary list in the same form, for a screen that shows both kinds */
export const asWalked = <From, Row>(page: Rows<From>, rowOf: (from: From) => Row): Rows<Walked<Row>> => ({
  ...page,
  rows: page.rows.map((from) => ({ row: rowOf(from) })),
})
