import type { Services, World } from '../../kit'
import { cameras } from './cameras'
import { denseChannels } from './dense'
import { patrolPictures } from './patrol'
import { video } from './video'

/** What watches the lines' channels: picture cameras, video cameras, and the dense channels that they stand in. */
export default function (services: Services, world: World) {
  for (const part of [cameras, denseChannels, patrolPictures, video]) part(services, world)
}
