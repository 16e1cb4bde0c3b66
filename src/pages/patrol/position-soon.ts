/** For what can't go on without the phone's position, which may never come: it fails in time, and can be tried again. */
import { Refusal } from '@/app/services/http'
import type { Position } from '@/app/services/photos'
import { withTimeout } from '@/shell'

export const noPosition = '尚未获取到当前位置，请稍候'

export const soon = (position: Promise<Position>) =>
  withTimeout(15_000, position).catch(() => Promise.reject(new Refusal(noPosition)))
