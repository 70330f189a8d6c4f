import { roundLastMin } from '../../../core/time/clock.ts'
import type { Sight, Step } from '../glance.ts'

/** What a start would show now; undefined if it would show nothing. */
export function shownAt(now: number, steps: Step[]): Sight | undefined {
  const step = steps.find(({ from, until }) => from <= now && now < until)
  if (!step) return undefined
  const { from: _, until: __, hours, ...sight } = step
  const counted = hours?.map(({ ends, ...gauge }) =>
    ends ? { ...gauge, left: ends - roundLastMin(now) } : gauge,
  )
  return { ...sight, hours: counted }
}
