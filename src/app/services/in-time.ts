import { withTimeout } from '@/shell'

/**
 * For what is looked up before something is sent: it has five seconds, and stops nothing when it fails or is late. Then it
 * resolves with undefined.
 */
export const inTime = <T>(look: Promise<T>) => withTimeout(5000, look).catch(() => undefined)
