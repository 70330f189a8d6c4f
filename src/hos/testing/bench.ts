import { createApp } from 'vue'
import { setConfigID } from '../../config/settings.ts'
import { build, buildOf } from '../../core/build.ts'
import { HOUR, MINUTE } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { changeDay, NO_CHANGE, readDay } from '../../elog/changeDay.ts'
import { getTruckLogData, setCurrentLogDate } from '../../elog/day/shownDay.ts'
import LogGraph from '../../elog/graph/LogGraph.vue'
import { isViolationRow } from '../../elog/rows/dayRows.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { setGpsPoints } from '../../records/route/gpsList.ts'
import { AG_SOURCE, jobList, type RouteItem } from '../../records/route/jobList.ts'
import { twoWeeksBefore } from '../logDay.ts'
import { getViolations } from '../violations.ts'
import { toldLog, toldTrack } from './sampleLog.ts'

const POINTS = 10_000
const today = todayMidnight()
const tomorrow = dayDelta(today, 1)
/** The last day of work that is over, whatever the hour is. */
const yesterday = dayDelta(today, -1)
const first = twoWeeksBefore(today)
const days = Array.from({ length: 15 }, (_, index) => dayDelta(first, index))

/** Many short duties, too many for any cycle, and rest until the day ends, however long it is. */
const STOPS = Array(12).fill('on 0:15, drive 0:45').join(', ')
const logOf = (day: number) =>
  toldLog(day, `off 6, ${STOPS}, off ${(dayDelta(day, 1) - day) / HOUR - 18}`).map(
    ({ rowid: _, ...row }) => row,
  )

/** The time that it takes to read the rows for the rules. Like all times here it is a median in ms. */
export const timeOfReading = () => withTwoWeeks(() => readDay(first, { lastDay: tomorrow }))

/** All rules on a day that was never judged. It is read and judged, and its cuts, notes and violations are stored. */
export async function timeOfRules(): Promise<number> {
  // The drawing of the day is timed by itself.
  await setCurrentLogDate(dayDelta(first, -1))
  Object.assign(build, buildOf({ agriculture: 1 }))
  jobList.joblistAll = days.map(sourceOf)
  return withTwoWeeks(
    () => getViolations(yesterday),
    () => writeLog([yesterday]),
  )
}

/** Today judged again, as it is each minute. */
export const timeOfMinute = () => withTwoWeeks(() => getViolations(today))

export const timeOfDrawing = () =>
  withTwoWeeks(async () => {
    const place = document.body.appendChild(document.createElement('div'))
    createApp(LogGraph, { violations: eLogData.violations }).mount(place)
    // The browser lays it out when it is asked for its size.
    place.getBoundingClientRect()
  })

/** Two weeks of log in both countries, under Canada's cycle of 14 days, judged and shown. */
async function withTwoWeeks(run: () => Promise<unknown>, prepare?: () => Promise<unknown>): Promise<number> {
  // Days before the first choice that the phone remembers are judged by that one.
  setConfigID('CANADA_CYCLE_SELECTION', 6)
  setConfigID('EARLIER_RULE_CHOICES', '[]')
  await writeLog(days)
  // The first run reads the stored track, which would replace this one.
  await getViolations(today)
  setGpsPoints(borderTrack())
  await getViolations(yesterday)
  await getViolations(today)
  const found = (await readDay(yesterday)).filter(isViolationRow)
  if (!found.some(({ violation }) => violation?.startsWith('120 Hour Week')))
    throw new Error('The cycle of 14 days was not judged')
  await getTruckLogData(eLogData.currentLogDate)
  return medianTime(run, prepare)
}

const writeLog = (told: number[]) =>
  changeDay(told[0], (rows) => ({ ...NO_CHANGE, deletes: rows, inserts: told.flatMap(logOf) }), {
    mayCutDriving: 'copy of the server',
    lastDay: told.at(-1),
    evenCertified: true,
  })

/** The truck spends each morning at the source, and is in Canada from half past ten on. */
function borderTrack() {
  const minutes = (tomorrow - first) / MINUTE / POINTS
  const [us, canadian] = [
    toldTrack(first, tomorrow, 'US', minutes),
    toldTrack(first, tomorrow, 'CA', minutes),
  ]
  return us.map((point, index) => (point.ts - dayDelta(point.ts, 0) < 10.5 * HOUR ? point : canadian[index]))
}

const sourceOf = (routeDay: number) =>
  ({
    routeDay,
    JobLocationBased: AG_SOURCE,
    WorkName: '1',
    JobName: 'Field',
    JobID: 1,
    JobLat: 41.5,
    JobLon: -93.6,
  }) as RouteItem

/** What `prepare` does before each run isn't counted. */
export async function medianTime(
  run: () => Promise<unknown>,
  prepare?: () => Promise<unknown>,
): Promise<number> {
  const times: number[] = []
  while (times.length < 25) {
    await prepare?.()
    const begun = performance.now()
    await run()
    times.push(performance.now() - begun)
  }
  return times.sort((a, b) => a - b)[12]
}
