import type { Services, World } from '../../kit'
import { orders } from './orders'
import { queries } from './queries'
import { vouchers } from './vouchers'
import { workflow } from './workflow'

/** Hidden dangers from the report to the closure, with their vouchers and rectification orders. */
export default function (services: Services, world: World) {
  for (const part of [queries, workflow, vouchers, orders]) part(services, world)
}
