import type { Stop } from '../stop.ts'
import type { Tried } from '../tried.ts'

export type Fix = {
  at: number
  lat: number
  lon: number
  accuracyMeters: number
  /** Undefined where the phone can't tell. */
  speedMetersPerSecond?: number
  headingDegrees?: number
}
export type FixFailure = 'not allowed' | 'no fix' | 'time-out'

/** The position while the app is in front. */
export type Position = {
  current(options: {
    timeoutMs: number
    oldestMs: number
    highAccuracy: boolean
  }): Promise<Tried<Fix, FixFailure>>
  watch(listener: (fix: Fix) => void, failed: (why: FixFailure) => void): Stop
  /** Only where the driver can set the phone to locate roughly. */
  accuracyMode?: { askForHigh(): Promise<'on' | 'declined'>; openSettings(): void }
}
