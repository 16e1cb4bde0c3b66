/** Returns a function that calls `create` on first use and caches the result. */
export function once<Result>(create: () => Result) {
  let cache: { result: Result } | undefined
  return () => (cache ??= { result: create() }).result
}
