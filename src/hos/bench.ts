import { createApp } from 'vue'
import { buildOf } from '../core/build.ts'
import { dayDelta, todayMidnight } from '../core/clock.ts'
import { HOUR } from '../core/units.ts'
import { changeDay, NO_CHANGE, readDay } from '../elog/changeDay.ts'
import { getTruckLogData } from '../elog/day/shownDay.ts'
import LogGraph from '../elog/graph/LogGraph.vue'
import { eLogData } from '../records/eLogData.ts'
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

const today = todayMidnight()
const first = dayDelta(today, -DAYS)
const readLog = () => readDay(first, { lastDay: today })

/** Median times in ms, each for a phone of its own that nobody has signed in to. */
export const timeOfReading = () => withTwoWeeks(readLog)
export const timeOfRules = () =>
  withTwoWeeks(async () => evaluate(today, await readLog(), gpsList.points, ALL_RULES, Date.now()))
export const timeOfMinute = () => withTwoWeeks(() => getViolations(today))
export const timeOfDrawing = () =>
  withTwoWeeks(async () => {
    const place = document.body.appendChild(document.createElement('div'))
    createApp(LogGraph, { violations: eLogData.violations }).mount(place)
    // Asked for its size, the browser lays it out.
    place.getBoundingClientRect()
  })

/** Two weeks of log, judged and shown, and 10,000 points in the track. */
async function withTwoWeeks(run: () => Promise<unknown>): Promise<number> {
  const log = toldLog(first, STORY).map(({ rowid: _, ...row }) => row)
  await changeDay(first, () => ({ ...NO_CHANGE, inserts: log }), { lastDay: today })
  setGpsPoints(toldTrack(first, today + 24 * HOUR, 'US', ((DAYS + 1) * 24 * 60) / 10_000))
  await getViolations(today)
  await getTruckLogData(today)
  return medianTime(run)
}

export async function medianTime(run: () => Promise<unknown>): Promise<number> {
  const times: number[] = []
  while (times.length < 25) {
    const begun = performance.now()
    await run()
    times.push(performance.now() - begun)
  }
  return times.sort((a, b) => a - b)[12]
}
