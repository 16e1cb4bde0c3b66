/** The phone's position may never arrive. What can't go on without it times out, so that the user can retry. */
import { Refusal } from '@/app/services/http'
import { findPosition } from '@/components/position/positioning'
import { withTimeout } from '@/shell'

export const noPositionMessage = '尚未获取到当前位置，请稍候'

export const findPositionInTime = () =>
  withTimeout(15_000, findPosition()).catch(() => Promise.reject(new Refusal(noPositionMessage)))
