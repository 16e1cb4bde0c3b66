/** Encodes a record for the query parameter `bean` that some screens take: JSON, as one URI component. */
export const beanOf = (record: unknown) => encodeURIComponent(JSON.stringify(record))

/** Parses a record from a query value, made by `beanOf` or plain JSON. Returns null for anything else. */
export function recordIn<T>(value: unknown): T | null {
  const text = String(value ?? '')
  for (const read of [() => text, () => decodeURIComponent(text)]) {
    try {
      const record = JSON.parse(read())
      if (record && typeof record === 'object') return record
    } catch {
      // Try the other encoding.
    }
  }
  return null
}
