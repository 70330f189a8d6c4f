// What the driver reads from the dashboard of a truck whose engine is silent. Nobody else knows how far others have driven it, and the phone may
// have counted from 0. Each of his words is kept beside what the phone had counted by then, and the day's odometers are reckoned from all of them anew:
// from 1 to 21 becomes 256,880 to 256,900 once he has read that. So what he has mistyped leaves no trace when he types it again.
import { engineOf, isBelieved, isSameCount, odometersOf } from '../../config/lookups/odometerReadings.ts'
import { setOdometers } from '../../config/lookups/routeOdometers.ts'
import { configText, storeSettings } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { roundLastMin, todayMidnight } from '../../core/time/clock.ts'
import { changeDay } from '../../elog/changeDay.ts'
import { planTo } from '../../elog/rows/dayRows.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { routeData } from '../../records/route/routeData.ts'
import { saveRouteDetails } from '../saveRouteDetails.ts'

/** The truck stood at `miles` when the phone had `counted` so far. `at`: when he read it; 0 for the odometer with which he found the truck. */
type Word = { at: number; counted: number; miles: number }

/** `words`: what the driver has said today, behind what was known before. `read`: his last reading. */
type Said = { words: Word[]; read: number }

/** Once the engine is heard again, it knows better than all that he has said before. */
const nameOfDay = (truck = routeData.routeTractorID) =>
  [todayMidnight(), getPeopleID(), truck, odometersOf(truck).at].join()
const saidToday = (): Record<string, Partial<Said>> => JSON.parse(configText('READ_ODOMETERS') || '{}')

function keep(name: string, said: Partial<Said>): void {
  const ofToday = Object.entries(saidToday()).filter(([other]) => other.startsWith(String(todayMidnight())))
  const days = Object.fromEntries(ofToday)
  void storeSettings({ READ_ODOMETERS: JSON.stringify({ ...days, [name]: { ...days[name], ...said } }) })
}

function known() {
  const { first, last } = odometersOf(routeData.routeTractorID)
  const begun: Said = { words: [{ at: 0, counted: first, miles: first }], read: 0 }
  const said = { ...begun, ...saidToday()[nameOfDay()] }
  return { ...said, last, counted: last - aheadAt(Date.now(), believed(said.words)) }
}

/** His last word counts, and each earlier one that can be true beside it. */
function believed(words: Word[]): Word[] {
  const kept: Word[] = []
  for (const word of words.toReversed()) if (kept.every((other) => areBothTrue(word, other))) kept.push(word)
  const readings = kept.toSorted((one, other) => one.counted - other.counted)
  const [{ miles, counted }] = readings
  const found = { at: 0, counted: words[0].counted, miles: miles - counted + words[0].counted }
  return [found, ...readings.filter(({ at }) => at)]
}

const areBothTrue = (one: Word, other: Word) =>
  one.counted !== other.counted &&
  one.counted < other.counted === one.miles <= other.miles &&
  isSameCount(one.miles, other.miles)

/** How many miles more the truck stood at than the phone had counted, by what the driver had read last. */
function aheadAt(time: number, words: Word[]): number {
  const { miles, counted } = words.findLast(({ at }) => at <= time) ?? words[0]
  return miles - counted
}

/**
 * The driver has read the dashboard of the route's truck at the pump or for an inspection, perhaps some time ago. It counts if the truck can have come so
 * far. Where the truck still stands as he read it last, he had mistyped that.
 */
export function readDashboard(miles: number): void {
  const { last, read } = known()
  // An engine may count otherwise than its dashboard.
  if (!miles || engineOf(routeData.routeTractorID)) return
  if (read === last || (miles > last && isBelieved(miles, last))) standsAt(miles)
}

/** The driver says where the truck stands. */
export const standsAt = (miles: number) =>
  say({ at: roundLastMin(Date.now()), counted: known().counted, miles })

/** The driver says with which odometer he has found the truck today. */
export function foundWith(miles: number): void {
  if (!engineOf(routeData.routeTractorID)) say({ at: 0, counted: known().words[0].counted, miles })
}

function say(word: Word): void {
  const truck = routeData.routeTractorID
  const heardAt = odometersOf(truck).at
  const { lat, lon } = lastPosition
  const { words: said, counted } = known()
  const [before, now] = [said, [...said, word]].map(believed)
  const miles = counted + aheadAt(Date.now(), now)
  keep(nameOfDay(), { words: [...said, word], read: miles })
  setOdometers(
    { routeODStart: now[0].miles, routeODEnd: miles },
    undefined,
    lat ? { lat, lon, miles } : undefined,
  )
  void changeDay(todayMidnight(), (rows) => {
    const corrected = (row: ElogRow) => {
      if (row.assetid !== truck || row.odometer === null || row.starttime <= heardAt) return row
      const count = Number(row.odometer) - aheadAt(row.starttime, before)
      const isCounted = now[0].counted <= count && count <= counted
      return isCounted ? { ...row, odometer: count + aheadAt(row.starttime, now) } : row
    }
    return planTo(rows, rows.map(corrected))
  })
  // Unsaved, it would yield to the carrier's next answer.
  void saveRouteDetails()
}
