// What the engine asks of the folders above it. What it asks of the links stands in deviceLine.ts.
import { signal } from '../core/signal.ts'
import type { Duty } from '../records/log/elogRow.ts'

/**
 * The duty changes from this minute on, or from that of `at`; `duty.currentDuty` shows it when `emit` returns. The asker writes
 * his own audit note.
 */
export const dutyWished = signal<{ to: Duty; eventStatus?: number; at?: number }>()

/** Today's log is to tell all minutes up to this one. */
export const minutesWished = signal()

/** The app has slept while the duty was driving. */
export const sleepNoticed = signal()

/** The yard move or personal conveyance is over; the duty under it goes on. */
export const endOfMoveWished = signal()

/** The route is to be stored with what the engine says now. */
export const routeSaveWished = signal()

/** The engine's history knows better with which odometer a log day began. */
export const dayBeginsWith = signal<{ day: number; miles: number }>()

/** The engine samples are to go out at once, however few they are. */
export const sampleUploadWished = signal()
