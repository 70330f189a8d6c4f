// Where the phone was last. Written by location/ only. When the app starts, config/ restores the stored place.
import { record } from '../../core/record.ts'

type LastPosition = {
  lat: number
  lon: number
  /** Whole seconds, in ms. */
  at: number
  accuracyMeters: number
  bearing: number
  /** In m/s: the speed that came with the position, from the truck's device or from the phone. */
  speedThere: number
  /** In m/s: the phone's last speed. NaN before the first, so that it is above no threshold. */
  speed: number
  /** When `speed` came, by the phone's clock. The position's own time may be the satellites'. */
  speedAt: number
  city: string
  state: string
}

export const lastPosition: Readonly<LastPosition> = record<LastPosition>(() => ({
  lat: 0,
  lon: 0,
  at: 0,
  accuracyMeters: 10000,
  bearing: 0,
  speedThere: 0,
  speed: Number.NaN,
  speedAt: 0,
  city: '',
  state: '',
}))

/** When the app was last awake before its latest pause, where it was then, the truck's odometer, and when that had last moved. It woke at `until`. */
export const beforePause = record(() => ({ at: 0, until: 0, lat: 0, lon: 0, odometer: 0, movedAt: 0 }))

/** For recording/, which notices the pauses. */
export const notePause = (at: number, { lat, lon }: { lat: number; lon: number }, odometer: number | null) =>
  Object.assign(beforePause, { at, until: Date.now(), lat, lon, odometer: odometer ?? 0, movedAt: 0 })

export function setLastPosition(news: Partial<LastPosition>): void {
  Object.assign(lastPosition, news)
}
