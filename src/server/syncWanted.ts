import { signal } from '../core/signal.ts'

/** `quiet`: nothing is shown. `force`: the log goes, too. `logout`: the driver leaves, and only sends. */
export type Sync = { quiet?: boolean; force?: boolean; logout?: boolean }

/** Phone and server are to be brought to the same state now. */
export const syncWanted = signal<Sync>()
