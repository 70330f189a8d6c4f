// What the engine asks of the folders above it. What it asks of the links stands in deviceLine.ts.
import { signal } from '../core/signal.ts'
import type { Duty } from '../records/log/elogRow.ts'

/**
 * The driver's duty changes from this minute on, or from that of `at`. When `emit` returns, `duty.currentDuty` is the new one. The code
 * that emits the wish also writes the audit note. `isChosen`: a drive has ended, and what the driver had chosen before goes on.
 */
export const dutyWished = signal<{ to: Duty; eventStatus?: number; at?: number; isChosen?: boolean }>()

/** Brings today's log up to the present minute. */
export const minutesWished = signal()

/** The app may have slept. When `emit` returns, the driver's duty is what follows from that. */
export const sleepNoticed = signal()

/** The yard move or personal conveyance is over; the duty under it goes on. */
export const endOfMoveWished = signal()

/** Stores and sends the route, as the engine has changed something in it. */
export const routeSaveWished = signal()

/** Sends the engine samples at once, however few they are. */
export const sampleUploadWished = signal()
