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

/** Finds the phone's position while the app is in front. */
export type Position = {
  current(options: {
    timeoutMs: number
    oldestMs: number
    highAccuracy: boolean
  }): Promise<Tried<Fix, FixFailure>>
  watch(listener: (fix: Fix) => void, failed: (why: FixFailure) => void): Stop
  /** Only on phones that the driver can set to tell rough positions only. */
  accuracyMode?: { askForHigh(): Promise<'on' | 'declined'>; openSettings(): void }
}
