/** The phone's position may never arrive. What can't go on without it times out, so that the user can retry. */
import { Refusal } from '@/app/services/http'
import type { Position } from '@/app/services/photos'
import { withTimeout } from '@/shell'

export const noPositionMessage = '尚未获取到当前位置，请稍候'

export const withPositionTimeout = (position: Promise<Position>) =>
  withTimeout(15_000, position).catch(() => Promise.reject(new Refusal(noPositionMessage)))
