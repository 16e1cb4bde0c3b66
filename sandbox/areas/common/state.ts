import { lazyState } from '../../kit'

/** Stored pictures by key; one that was never uploaded is drawn when it is asked for. */
export const picturesOf = lazyState(() => new Map<string, Blob>())
