import { lazyState } from '../../kit'

/** Every demo account starts with this password. */
export const demoPassword = '123456'

/** Passwords that users have changed, by person id */
export const passwordsOf = lazyState(() => new Map<string, string>())
