import type { Context } from 'hono'
import type { Services } from '../app'
import { fieldsOf, type World } from '../world'
import type { Answer, Fields } from './answer'
import { equipment } from './equipment'
import { lines } from './lines'
import { people } from './people'
import { risks } from './risks'
import { skies } from './skies'
import { waiting } from './waiting'

/** What the map home shows: lines and devices, people and drones, risks, the weather, and what waits for the user. */
export function mapData(services: Services, world: World) {
  const answer: Answer = (path, make) =>
    services.on(['GET', 'POST'], path, async (c: Context) => {
      const made = await make((await fieldsOf(c)) as Fields, c)
      return made instanceof Response ? made : c.json(made as object)
    })
  for (const part of [lines, equipment, people, risks, skies, waiting]) part(answer, world)
}
