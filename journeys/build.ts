import type { TestProject } from 'vitest/node'
import { buildApplication } from '../scripts/prepare.mjs'

/** Builds the application once for all journeys, and anew where they are repeated after a change. */
export default function (project: TestProject) {
  buildApplication()
  project.onTestsRerun((files) => {
    if (files.some((file) => file.project === project)) buildApplication()
  })
}
