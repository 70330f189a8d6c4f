import { signal } from '../core/signal.ts'

/**
 * The log should go to the server now, as far as it isn't there yet. `source` travels with it. A `batch` upload may wait
 * for its turn.
 */
export const logUploadWanted = signal<{ source: string; batch?: boolean }>()
