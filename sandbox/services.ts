import { assemble, type Areas } from './assemble'
import { createWorld } from './world'

const areas = import.meta.glob<Areas[string]>('./areas/*/index.ts', { eager: true })

/** All areas, as the bundler finds them: in a test's page and behind the development server. */
export const createServices = (world = createWorld()) => assemble(areas, world)
