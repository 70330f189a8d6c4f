// Where the phone was last. Written by location/ only; the settings load brings the stored place back.
import { record } from '../../core/record.ts'

type LastPosition = {
  lat: number
  lon: number
  /** Whole seconds, in ms. */
  at: number
  accuracyMeters: number
  bearing: number
  /** In m/s, of the truck or the phone: whichever found the place. */
  speedThere: number
  /** The phone's own, in m/s; NaN, which no threshold meets, before the first. */
  speed: number
  /** When it came, by the phone's clock: a position's own time may be the satellites'. */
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

export function setLastPosition(news: Partial<LastPosition>): void {
  Object.assign(lastPosition, news)
}
