/*
 * Sets up one fixed morning for tests: a stepped clock, a carrier, a phone with its driver signed
 * in, and a day without stops. The setup writes into records that the app's modules share, such as
 * `eLogData`, `routeData` and `pageStack`, and hands back functions that read the outcome from
 * there or from the database. The carrier must be open before the phone starts, and the active
 * jobs must have arrived before a stop can name its location.
 */
import { db } from '../src/config/db.ts'
import type { EditionFlags } from '../src/core/build.ts'
import type { PageName } from '../src/core/screen/pages/pageNames.ts'
import { pageStack } from '../src/core/screen/pages/pageStack.ts'
import { todayMidnight } from '../src/core/time/clock.ts'
import { changeStops, type NewStop } from '../src/jobs/made/stops.ts'
import { setRouteDays } from '../src/jobs/route/dayLists.ts'
import { emptyRouteDay } from '../src/jobs/route/routeItem.ts'
import { referenceLists } from '../src/records/carrier/referenceLists.ts'
import { eLogData } from '../src/records/log/eLogData.ts'
import { logLoading } from '../src/records/log/logLoading.ts'
import { sourcesOf } from '../src/records/route/jobList.ts'
import { routeData } from '../src/records/route/routeData.ts'
import { getActiveJobs } from '../src/server/lists/companyLists.ts'
import { openCarrier } from './carrier/carrier.ts'
import { driverPhone, signIn } from './carrier/driverPhone.ts'
import { steppedTime } from './time.ts'

/** It is nine in the morning. The day has no stops yet, and the phone has the carrier's locations. */
export async function sourcesDay(edition: Partial<EditionFlags> = {}, pages: PageName[] = []) {
  const time = steppedTime('2026-06-10T09:00')
  const carrier = openCarrier()
  const phone = await driverPhone(carrier, edition)
  signIn(carrier.driver('Dale'))
  // Whatever time the start and the sign-in took is taken back, so that the day begins at nine
  // sharp.
  time.is('2026-06-10T09:00')
  logLoading.downloadEldDay = -1
  const today = todayMidnight()
  Object.assign(eLogData, { currentLogDate: today, loadedDay: today })
  Object.assign(routeData, { RouteID: 1 })
  setRouteDays(emptyRouteDay(today, [4, 21]))
  await getActiveJobs()
  pageStack.pages = (['home', ...pages] as const).map((name) => ({ name, options: {} }))

  // The name must be that of an active job fetched above, since the result is taken as found.
  const location = (name: string) => referenceLists.activejobs.find(({ JobName }) => JobName === name)!
  return {
    time,
    phone,
    carrier,
    today,
    location,
    // Without a day, the stop goes to the day of the setup, even after midnight has passed, while
    // `sources` asks for the present day.
    adds: (name: string, stop: Partial<NewStop> = {}, day = today) =>
      changeStops(day, { added: [{ place: location(name), ...stop }] }),
    openPages: () => pageStack.pages.map(({ name }) => name),
    sources: () => sourcesOf(todayMidnight()).map(({ JobName, WorkName }) => `${JobName} ${WorkName}`),
    notes: async () =>
      (await db.read<{ msg: string }>('SELECT * FROM eventlog ORDER BY rowid')).map(({ msg }) => msg),
  }
}
