import type { Services } from '../../kit'
import { history } from './history'
import { latestValues } from './latest'
import { tree } from './tree'

/** The monitoring devices: where they are, what they report and what they have measured. */
export default function (services: Services) {
  for (const part of [tree, latestValues, history]) part(services)
}
