/**
 * Locates the phone. The screen that asked shows "获取定位中..." until there is a position. That may be never, so the notice
 * blocks no taps and the screen stays usable: a late position should fill something in, and never open anything over
 * what the user has gone on to do. The first position answers all requests, whichever screen has made them.
 */
import { shallowReactive, type InjectionKey } from 'vue'
import { shownVisit } from '@/app/services/page-life'
import { UPLOAD, type Position } from '@/app/services/photos'
import type { Visit } from '@/app/services/visit'

interface PendingRequest {
  visit?: Visit
  showsNotice: boolean
  resolve(found: Position): void
}

const pending = shallowReactive(new Set<PendingRequest>())

export const findPosition = ({ quietly = false } = {}) =>
  new Promise<Position>((resolve) => {
    pending.add({ visit: shownVisit(), showsNotice: !quietly, resolve })
    void UPLOAD.getLocation().then((found) => {
      for (const request of pending) request.resolve({ ...found, at: Date.now() })
      pending.clear()
    })
  })

/** Whether a screen waits for a position, and says so */
export const isLocating = (visit: Visit) =>
  [...pending].some((request) => request.showsNotice && request.visit === visit)

/** What "刷新" does in the form around it */
export const refreshKey: InjectionKey<() => unknown> = Symbol('refresh')
