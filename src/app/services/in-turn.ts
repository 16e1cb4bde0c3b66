/** Returns a function that runs tasks one after the other. One that fails holds up none. */
export function inTurn() {
  let last: Promise<unknown> = Promise.resolve()
  return <T>(task: () => Promise<T>) => {
    const result = last.then(task)
    last = result.catch(() => undefined)
    return result
  }
}
