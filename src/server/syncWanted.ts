import { signal } from '../core/signal.ts'

/** `quiet`: the driver is shown nothing. `force`: sends the log, too. `logout`: only sends, because the driver is signing out. */
export type Sync = { quiet?: boolean; force?: boolean; logout?: boolean }

/** Emit it to have the phone and the carrier's server exchange all news now. */
export const syncWanted = signal<Sync>()
