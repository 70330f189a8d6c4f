import { MINUTE } from '../../../src/core/text/units.ts'
import { roundLastMin } from '../../../src/core/time/clock.ts'
import type { Cab } from '../../truck/cab.ts'
import type { Week } from '../week.ts'

export type TruckDiary = ReturnType<typeof truckDiary>
export type EngineWeek = Week & { cab: Cab; truckDiary: TruckDiary }

/** What the truck really did, minute by minute. Kept by the right time, and apart from app and device. */
export function truckDiary({ truck }: Cab, clock: Week['clock']) {
  const secondsMoved = new Map<number, number>()
  truck.secondPassed.on(() => {
    const minute = roundLastMin(truck.now() - clock.aheadBy)
    if (truck.state.speedKmh > 0) secondsMoved.set(minute, (secondsMoved.get(minute) ?? 0) + 1)
  })

  return {
    /** The minutes in which the app had all that it needs to record the driving itself. */
    watched: new Set<number>(),
    /** When the driver has said that he drove, although the truck may have stood for a part of that time. */
    answered: [] as { from: number; until: number }[],
    drivenMinutes: () => [...secondsMoved].flatMap(([minute, seconds]) => (seconds >= 60 ? [minute] : [])),
    hasMoved: (minute: number, before: number) =>
      Array.from({ length: before + 1 }).some((_, back) => secondsMoved.has(minute - back * MINUTE)),
  }
}
