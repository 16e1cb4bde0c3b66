/** Makes something at the first use and keeps it. */
export function once<Result>(make: () => Result) {
  let made: { result: Result } | undefined
  return () => (made ??= { result: make() }).result
}
