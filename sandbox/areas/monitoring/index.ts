import type { Services, World } from '../../kit'
import { figures, register } from './figures'
import { history } from './history'
import { icing } from './icing'
import { latestValues } from './latest'
import { tree } from './tree'

/** The monitoring devices: where they are, what they report and what they have measured. */
export default function (services: Services, world: World) {
  for (const part of [tree, latestValues, history, icing, figures, register]) part(services, world)
}
