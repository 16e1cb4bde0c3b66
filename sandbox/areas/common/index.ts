import type { Services, World } from '../../kit'
import { dictionaries } from './dictionary'
import { organisation } from './organisation'
import { pickers } from './pickers'
import { pictures } from './pictures'

/** What the screens of all areas share: pickers, the organisation, the dictionary, pictures. */
export default function (services: Services, world: World) {
  for (const part of [pickers, organisation, dictionaries, pictures]) part(services, world)
}
