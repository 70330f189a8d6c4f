import { signal } from '../core/signal.ts'

/** Asks for an upload of the log's unsent days. `source` tells the server who asked. A `batch` upload may wait a few minutes. */
export const logUploadWanted = signal<{ source: string; batch?: boolean }>()
