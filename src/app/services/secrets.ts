/** Passwords, tokens, identity and card numbers: they stay out of the shell's log, and out of what the phone keeps. */

const names = 'password|newPassword|oldpassword|token|id_number|card_number|identification|idNo'
const secretField = new RegExp(`^(${names})$`, 'i')
const secretPair = new RegExp(`([?&](?:${names})=)[^&]*`, 'gi')

export const isSecret = (field: string) => secretField.test(field)

/** Returns the URL with its secrets masked, for logging or display. */
export const masked = (address: string) => address.replace(secretPair, '$1***')

/** Returns a value as JSON without its secret fields, also those within a field that holds a record as JSON text. */
export function jsonWithoutSecrets(value: unknown): string {
  const fields = value instanceof FormData ? Object.fromEntries(value) : value
  const text = JSON.stringify(fields, (key, inner) => {
    if (isSecret(key)) return undefined
    const nested = typeof inner === 'string' && /^\s*[[{]/.test(inner) && parse(inner)
    return nested && typeof nested === 'object' ? jsonWithoutSecrets(nested) : inner
  })
  return text ?? ''
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}
