import { OFF_DUTY, ON_DUTY } from '../records/elogRow.ts'
import { setCurrentDuty } from './dutyChange.ts'

/** Median times in ms from the tap on a duty: until the screen can show it, and until it is stored. */
export async function benchDutyChange(): Promise<{ shown: number; stored: number }> {
  const shown: number[] = []
  const stored: number[] = []
  while (stored.length < 25) {
    const tapped = performance.now()
    const change = setCurrentDuty(stored.length % 2 ? OFF_DUTY : ON_DUTY)
    shown.push(performance.now() - tapped)
    await change
    stored.push(performance.now() - tapped)
  }
  return { shown: median(shown), stored: median(stored) }
}

const median = (times: number[]) => times.toSorted((a, b) => a - b)[Math.floor(times.length / 2)]
