import { buildOf } from '../core/build.ts'
import { dayDelta, todayMidnight } from '../core/clock.ts'
import { HOUR } from '../core/units.ts'
import { changeDay, NO_CHANGE, readDay } from '../elog/changeDay.ts'
import { gpsList, setGpsPoints } from '../records/gpsList.ts'
import { evaluate } from './evaluate.ts'
import { toldLog, toldTrack, USUAL_RULES } from './sampleLog.ts'
import { getViolations } from './violations.ts'

const DAYS = 14
/** Many short duties on each of them, and today. */
const STOPS = Array(12).fill('on 0:15, drive 0:45').join(', ')
const STORY = Array(DAYS + 1)
  .fill(`off 6, ${STOPS}, off 6`)
  .join(', ')

/** Every rule at once: both countries, their longest cycle, and agriculture. */
const ALL_RULES = {
  ...USUAL_RULES,
  cycle: { us: 2, canadian: 6 },
  build: buildOf({ agriculture: 1 }),
  agriculture150: true,
  agricultureAlways: true,
}

/**
 * Median times in ms, on a database of its own where nobody is signed in. It puts two weeks of log into it, and 10,000
 * points into the track.
 */
export async function benchRules(): Promise<{ plainRead: number; fullRun: number; minuteUpdate: number }> {
  const today = todayMidnight()
  const first = dayDelta(today, -DAYS)
  const log = toldLog(first, STORY).map(({ rowid: _, ...row }) => row)
  await changeDay(first, () => ({ ...NO_CHANGE, inserts: log }), { lastDay: today })
  setGpsPoints(toldTrack(first, today + 24 * HOUR, 'US', ((DAYS + 1) * 24 * 60) / 10_000))

  const read = () => readDay(first, { lastDay: today })
  return {
    plainRead: await medianTime(read),
    fullRun: await medianTime(async () =>
      evaluate(today, await read(), gpsList.points, ALL_RULES, Date.now()),
    ),
    minuteUpdate: await medianTime(() => getViolations(today)),
  }
}

async function medianTime(run: () => Promise<unknown>): Promise<number> {
  const times: number[] = []
  while (times.length < 25) {
    const begun = performance.now()
    await run()
    times.push(performance.now() - begun)
  }
  return times.sort((a, b) => a - b)[12]
}
