// What the driver reads from the dashboard of a truck whose engine is silent. Nobody else knows how far others have driven it, and the phone may
// have counted from 0. Each of his words is kept beside what the phone had counted by then, and the day's odometers are reckoned from all of them anew:
// from 1 to 21 becomes 256,880 to 256,900 once he has read that. So what he has mistyped leaves no trace when he types it again.
import {
  engineOf,
  isBelieved,
  isSameCount,
  MISCOUNTED,
  odometersOf,
} from '../../config/lookups/odometerReadings.ts'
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

/**
 * His last word counts, then with what he has found the truck, and of the others each that can be true beside those. The phone may have counted less than
 * the truck has driven, or more: a reading that is off by itself was a slip.
 */
function believed(words: Word[]): Word[] {
  const latest = words.toReversed()
  const kept: Word[] = []
  for (const word of [latest[0], ...latest.filter(({ at }) => !at), ...latest.filter(({ at }) => at)]) {
    const off = kept.map((other) => other.miles - other.counted - word.miles + word.counted)
    const isAlone = off.length > 1 && (Math.min(...off) > MISCOUNTED || Math.max(...off) < -MISCOUNTED)
    if (!isAlone && kept.every((other) => areBothTrue(word, other))) kept.push(word)
  }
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
 * The driver has read the dashboard of the route's truck at the pump or for an inspection, perhaps some time ago. Where the truck still stands as he
 * read it last, he had mistyped that. If two readings agree, what was known before them was a slip.
 */
export function readDashboard(miles: number): void {
  const { last, read } = known()
  // An engine may count otherwise than its dashboard.
  if (!miles || miles === last || engineOf(routeData.routeTractorID)) return
  const isAgreed = read > 0 && isSameCount(read, miles) && !isSameCount(miles, last)
  if (isAgreed || read === last || (miles > last && isBelieved(miles, last))) standsAt(miles)
  else keep(nameOfDay(), { read: miles })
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
