// An older version of the app stored whole copies of what phone and carrier had agreed on, but not what the driver had
// said since.
import { expect, test } from 'vitest'
import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayDelta, setHomeTimeZone, todayMidnight } from '../../src/core/time/clock.ts'
import { timezoneList } from '../../src/records/app/timezoneList.ts'
import { openCarrier } from '../carrier/carrier.ts'
import { type DayRecord, declare } from '../carrier/holdings.ts'
import { steppedTime } from '../time.ts'
import { newHandset, startApp } from './startApp.ts'

const [TRUCK_124, TRUCK_207] = [42, 43]

/**
 * Runs the app until the driver is signed in, and hands the test what it needs to turn that
 * storage into an older version's. The stored copies are only put in place when `updates` is
 * called.
 */
async function worksWithOlderVersion() {
  setHomeTimeZone(-6, false)
  const time = steppedTime('2026-06-10T07:00')
  const [carrier, tablet] = [openCarrier(), newHandset()]
  const app = await startApp(tablet, carrier)
  await time.passes(20 * SECOND)
  void app.signIn(carrier.driver('Dale'))
  await time.passes(SECOND)
  app.choosesZone(timezoneList[2])
  await time.passes(2 * MINUTE)
  const { id } = carrier.driver('Dale')
  const today = todayMidnight()
  const { summaryOf } = await app.hands()
  const day = dayDelta(today, -2)
  // Taken before the test changes anything, so they lack whatever the driver says later.
  // `manifest: undefined` keeps the manifest out, as JSON drops such keys. Each row lacks only the
  // driver's id, which `updates` puts in front.
  const copies = [
    ['vehicle', 0, JSON.stringify({ ...app.routeData, manifest: undefined })],
    ['day', day, JSON.stringify(summaryOf(day))],
  ]
  return {
    ...{ app, time, carrier, today, day },
    officeSays(about: number, record: DayRecord) {
      declare(carrier.holdings, id, about, record)
      delete carrier.holdings.knownRoutes[id]
    },
    told: (about: number) => carrier.holdings.days[id][about],
    async updates() {
      // These writes go through the run that is still alive: after `ends` its database never
      // answers, and awaiting it would hang.
      await app.db.write("DELETE FROM agreed WHERE what = 'said'")
      for (const copy of copies)
        await app.db.write('INSERT INTO agreed (peopleid, what, day, copy) VALUES (?, ?, ?, ?)', [
          id,
          ...copy,
        ])
      app.life.ends()
      return startApp(tablet, carrier)
    },
    restarts: () => startApp(tablet, carrier),
  }
}

test('what waits in an older version goes up, under what the office has said meanwhile', async () => {
  const { app, time, today, day, officeSays, told, updates } = await worksWithOlderVersion()
  app.phone.network.switchTo('none')
  app.takeTrailer(62)
  void app.saveRouteDetails()
  const { openPastManifest } = await app.hands()
  const page = openPastManifest(day)
  page.fieldOf('document')['onUpdate:modelValue']('BOL 2')
  void page.exit()
  await time.passes(10 * SECOND)
  for (const about of [today, day]) officeSays(about, { TRACTORID: TRUCK_207 })
  // The network needs no switching on: `startApp` builds a new phone, and the handset doesn't
  // carry the network over.
  await updates()
  await time.passes(5 * MINUTE)
  // Merged field by field: truck 207 is the office's word, trailer 62 is the driver's, and neither
  // wipes out the other.
  expect(told(today)).toMatchObject({ TRACTORID: TRUCK_207, TRAILERID: 62 })
  expect(told(day)).toMatchObject({ TRACTORID: TRUCK_207, ROUTETRACKINGID: 'BOL 2' })
})

test('the truck that the office gives him after an update stands, also where something else waits', async () => {
  const { time, today, officeSays, told, updates, restarts } = await worksWithOlderVersion()
  const app = await updates()
  await time.passes(MINUTE)
  officeSays(today, { TRACTORID: TRUCK_207 })
  await time.passes(5 * MINUTE)
  app.phone.network.switchTo('none')
  Object.assign(app.routeData, { routeTrackingID: 'BOL 9' })
  void app.saveRouteDetails()
  await time.passes(MINUTE)
  app.life.ends()
  // The office gave him 207 before, and now gives him 124 while the app is dead. The driver
  // himself has only said BOL 9, so sending that must not bring 207 back.
  officeSays(today, { TRACTORID: TRUCK_124 })
  await restarts()
  await time.passes(5 * MINUTE)
  expect(told(today)).toMatchObject({ TRACTORID: TRUCK_124, ROUTETRACKINGID: 'BOL 9' })
})
