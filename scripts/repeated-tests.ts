import type { Reporter, TestModule, Vitest } from 'vitest/node'

/** Names the tests that passed only when they were repeated, each with its first error. */
export default class RepeatedTests implements Reporter {
  private vitest!: Vitest

  onInit(vitest: Vitest) {
    this.vitest = vitest
  }

  onTestRunEnd(files: readonly TestModule[]) {
    const repeated = files
      .flatMap((file) => [...file.children.allTests('passed')])
      .filter((test) => test.diagnostic()?.flaky)
    for (const test of repeated) {
      this.vitest.logger.error(
        `\nPassed only when repeated: ${test.module.relativeModuleId} > ${test.fullName}`,
      )
      this.vitest.logger.printError(test.result().errors?.[0], { project: test.project })
    }
  }
}
