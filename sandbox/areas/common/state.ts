import { lazyState } from '../../kit'

/** Stored pictures by key; one that was never uploaded is drawn on request. */
export const picturesOf = lazyState(() => new Map<string, Blob>())
