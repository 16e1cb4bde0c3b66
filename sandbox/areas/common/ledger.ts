import { ledger } from '../../kit'

/** Stored pictures by key; one that was never uploaded is drawn when it is asked for. */
export const picturesOf = ledger(() => new Map<string, Blob>())
