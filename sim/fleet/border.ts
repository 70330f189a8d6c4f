/*
 * Turns an open stop of today's route into a border crossing, lets the driver drive for five
 * minutes, and then reads his log to see whether it tells the crossing. The paper about it joins
 * the lists only after that, with its outcome settled.
 */
import { MINUTE } from '../../src/core/text/units.ts'
import { roundLastMin, todayMidnight } from '../../src/core/time/clock.ts'
import { DRIVING } from '../../src/records/log/elogRow.ts'
import { BORDER } from '../carrier/places.ts'
import { routeDays } from '../carrier/route/held.ts'
import { clockText } from '../carrier/route/routeDays.ts'
import { choose } from '../weeks/happenings.ts'
import type { Entry } from '../weeks/papers/entries.ts'
import { note } from '../weeks/week.ts'
import type { Fleet, Trucker } from './fleet.ts'
import { BORDER_CROSSING, isCrossing } from './papers.ts'
import { comesToRest } from './phones.ts'

/** A stop on the driver's route turns out to be a border crossing. His phone notices it on the way. */
export async function crossesBorder(trucker: Trucker, { papers }: Fleet): Promise<void> {
  const { carrier, driver, time, phone } = trucker
  const now = Date.now()
  // A stop that has an `ItemStart` is passed over, and the crossing fills that in below. Without
  // an open stop, nothing happens and no time passes.
  const stop = routeDays({ carrier: carrier.holdings, driver, now }).find(
    (item) => item.routeDay === todayMidnight() && item.JobID > 0 && !item.ItemStart,
  )
  if (!stop) return
  const at = clockText(now, driver.zone)
  const times = { ItemStart: at, ItemArrive: at, ItemDepart: at, ItemEnd: at }
  Object.assign(stop, { JobLocationBased: BORDER, USCycle: 2, NonUSCycle: 3, ...times })
  carrier.holdings.calledUp.push(driver.id)

  // With three papers in the fleet, this one is 103. It is added only at the end, so a second
  // crossing begun in the meantime would get the same number.
  const number = 100 + papers.length
  const entry: Entry = { kind: BORDER_CROSSING, number, at: roundLastMin(now), outcome: 'unknown' }
  note(trucker, `crosses a border: ${number}`)
  choose(trucker, DRIVING, {})
  await time.passes(5 * MINUTE)
  await comesToRest(trucker)
  const rows = await trucker.app.readDay(todayMidnight())
  const isTold = rows.some(({ status, starttime }) => isCrossing(status, starttime, entry))
  // Otherwise the outcome stays 'unknown', which isn't a fault here.
  if (isTold) entry.outcome = 'stored'
  note(trucker, `has a log that ${isTold ? 'tells' : 'does not tell'} the crossing`)
  // All lists share one object, so a later change to its outcome shows in each.
  for (const entries of [papers, phone?.entries, trucker.entries]) entries?.push(entry)
}
