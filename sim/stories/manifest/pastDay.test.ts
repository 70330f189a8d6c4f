// The driver corrects a past day. The carrier hears it, but the phone loses the answer. Then the app is killed, and the
// office enters something else for that day.
import { expect, test } from 'vitest'
import { GET_ELD_SUMMARY, SET_ROUTE_DETAILS, UPDATE_DAILY_MANIFEST } from '../../../src/core/commands.ts'
import { DAY_UNIX, HOUR, MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { dayDelta, setHomeTimeZone, todayMidnight } from '../../../src/core/time/clock.ts'
import { timezoneList } from '../../../src/records/app/timezoneList.ts'
import { openCarrier } from '../../carrier/carrier.ts'
import { declare } from '../../carrier/holdings.ts'
import { newHandset, startApp } from '../../restart/startApp.ts'
import { steppedTime } from '../../time.ts'
import { toldAtCarrier } from './atCarrier.ts'

/**
 * Dale is signed in and his zone chosen when this returns. Tests that kill the app take `app` out
 * separately, because a second start on the same tablet replaces it.
 */
async function startsWork() {
  setHomeTimeZone(-6, false)
  const time = steppedTime('2026-06-10T07:00')
  const [carrier, tablet] = [openCarrier(), newHandset()]
  const app = await startApp(tablet, carrier)
  await time.passes(20 * SECOND)
  void app.signIn(carrier.driver('Dale'))
  await time.passes(SECOND)
  app.choosesZone(timezoneList[2])
  await time.passes(2 * MINUTE)
  return { app, time, carrier, tablet }
}

type Case = { isHeard?: boolean; isFull?: boolean; document?: string; stands: string }

test.each<[string, Case]>([
  ['the document that he corrected', { isHeard: true, document: 'BOL 3', stands: 'BOL 3' }],
  ['nothing, and his word has never arrived', { stands: 'BOL 2' }],
  ['nothing, and his phone was too full to note what it sends', { isFull: true, stands: 'BOL 2' }],
])('after a kill the office has changed %s', async (_, { isHeard, isFull, document, stands }) => {
  const { time, carrier, tablet, ...first } = await startsWork()
  let { app } = first

  // With lost replies the carrier takes the word in and only the answer is missing. When it is
  // down for this command, the word never arrives.
  carrier.suffer({ kind: isHeard || isFull ? 'loses replies' : 'down', command: UPDATE_DAILY_MANIFEST })
  const day = dayDelta(todayMidnight(), -2)
  const { openPastManifest } = await app.hands()
  const page = openPastManifest(day)
  page.fieldOf('document')['onUpdate:modelValue']('BOL 2')
  // The summary takes three seconds and the test looks after one, so the app is still waiting for
  // it when its storage fills up below.
  if (isFull) carrier.suffer({ kind: 'slow', ms: 3 * SECOND, command: GET_ELD_SUMMARY })
  void page.exit()
  await time.passes(SECOND)
  if (isFull) {
    // From here on the phone can't note what it is about to send, however often it tries.
    app.life.refusesWrites(Infinity, 'agreed')
    carrier.suffer({ kind: 'loses replies', command: UPDATE_DAILY_MANIFEST })
  }
  // The full phone gets five minutes, long enough to show that it doesn't send after all.
  await time.passes(isFull ? 5 * MINUTE : 10 * SECOND)
  const { id } = carrier.driver('Dale')
  // Checks the state before the kill: the carrier has "BOL 2" only where it was to hear it. The
  // full phone must have sent nothing, since it couldn't note it.
  expect(carrier.holdings.days[id]?.[day]?.ROUTETRACKINGID).toBe(isHeard ? 'BOL 2' : undefined)
  app.life.ends()
  // The office speaks while the app is dead, so the phone learns of it only after the next start.
  if (document) declare(carrier.holdings, id, day, { ROUTETRACKINGID: document })
  carrier.suffer()

  app = await startApp(tablet, carrier)
  await time.passes(5 * MINUTE)
  const { entriesOf } = await app.hands()
  // Where the carrier had heard "BOL 2", the office's "BOL 3" came later and wins. In the other
  // cases his word is still waiting, and the new app must bring it to the carrier.
  expect([entriesOf(day).document, carrier.holdings.days[id][day].ROUTETRACKINGID]).toEqual([stands, stands])
})

test('what the office said of a past day stands on a phone that was killed before its next snapshot', async () => {
  const { time, carrier, tablet, ...first } = await startsWork()
  let { app } = first
  const [day, { id }] = [dayDelta(todayMidnight(), -2), carrier.driver('Dale')]
  const { completeVehicle, getELDSummary } = await app.hands()
  // Only this command fails, so the summaries still arrive while his own word is held up.
  carrier.suffer({ kind: 'down', command: SET_ROUTE_DETAILS })
  void completeVehicle(day, { document: 'BOL 2' })
  await time.passes(2 * MINUTE)
  declare(carrier.holdings, id, day, { TRAILERID: 62, LTETRAILERNUMBER: '' })
  void getELDSummary()
  // One second is enough for the summary to arrive, and the kill follows at once.
  await time.passes(SECOND)
  app.life.ends()

  app = await startApp(tablet, carrier)
  // Without a network, what the phone shows can come only from its own storage. It must hold his
  // document and the office's trailer together.
  app.phone.network.switchTo('none')
  await time.passes(10 * SECOND)
  const { entriesOf } = await app.hands()
  expect(entriesOf(day)).toMatchObject({ document: 'BOL 2', trailer: 'Trailer 5311' })
})

test.each([
  { phone: 'stands beside its last odometer', routeODStart: 1000, routeODEnd: 1200 },
  { phone: 'stands, though it knows no odometer', routeODStart: null, routeODEnd: null },
  { phone: 'stands, though it was full at midnight', routeODStart: 1000, routeODEnd: 1200, refused: 1 },
])('what the office says of a day that the phone spent without a network $phone', async (world) => {
  const { app, time, carrier } = await startsWork()
  const { routeODStart, routeODEnd, refused = 0 } = world
  // Dale's log has no odometer of truck 42.
  const routeTractorID = routeODEnd ? app.routeData.routeTractorID : 42
  Object.assign(app.routeData, { routeODStart, routeODEnd, routeTractorID })
  app.phone.network.switchTo('none')
  // The first sleep leads into a day that passes wholly without a network, and the second one ends
  // it. `day` is read between the two and means that middle day.
  time.sleeps(DAY_UNIX)
  await time.passes(2 * MINUTE)
  const [day, { id }] = [todayMidnight(), carrier.driver('Dale')]
  time.sleeps(DAY_UNIX)
  // In the last case one write to this table fails as the day changes. With 0 none is refused.
  app.life.refusesWrites(refused, 'INSERT INTO agreed')
  await time.passes(2 * MINUTE)
  // The office speaks of the day before the phone has been able to send anything about it.
  declare(carrier.holdings, id, day, { ROUTETRACKINGID: 'BOL 3' })
  app.phone.network.switchTo('4g')
  await time.passes(5 * MINUTE)
  const { entriesOf } = await app.hands()
  const told = carrier.holdings.days[id][day]
  // The phone's odometer must reach the carrier, but the document sent along with that day must
  // not displace the office's. Where the phone knows no odometer, null is expected.
  expect([entriesOf(day).document, told.ROUTETRACKINGID, told.ENDODOMETER]).toEqual([
    ...['BOL 3', 'BOL 3'],
    routeODEnd,
  ])
})

test('what he changed of his vehicle without a network stands the day after, also on an app that was killed', async () => {
  const { time, carrier, tablet, ...first } = await startsWork()
  let { app } = first
  Object.assign(app.routeData, { routeODStart: 1000, routeODEnd: 1200 })
  app.phone.network.switchTo('none')
  // The trailer is chosen without a network, so it can't have reached the carrier when the day
  // ends.
  app.takeTrailer(62)
  void app.saveRouteDetails()
  const day = todayMidnight()
  time.sleeps(DAY_UNIX)
  // Gives the app time to begin the new day before it is killed.
  await time.passes(3 * MINUTE)
  app.life.ends()

  app = await startApp(tablet, carrier)
  // Still no network: yesterday's trailer must come from what the phone had stored.
  app.phone.network.switchTo('none')
  await time.passes(10 * SECOND)
  const { entriesOf } = await app.hands()
  expect(entriesOf(day).trailer).toBe('Trailer 5311')
})

test('a phone that falls asleep while it asks for the word of the office asks again before it sends his', async () => {
  const { app, time, carrier } = await startsWork()
  const [day, { id }] = [dayDelta(todayMidnight(), -2), carrier.driver('Dale')]
  // The office changes the truck before the driver speaks, and the phone hasn't heard of it.
  declare(carrier.holdings, id, day, { TRACTORID: 43 })
  // Only the first request is slow. Its answer would take ten minutes, and the phone falls asleep
  // after one second.
  carrier.suffer({ kind: 'slow', ms: 10 * MINUTE, command: GET_ELD_SUMMARY, times: 1 })
  const { completeVehicle, entriesOf } = await app.hands()
  void completeVehicle(day, { document: 'BOL 2' })
  await time.passes(SECOND)
  time.sleeps(HOUR)
  // Two minutes awake must be enough to ask again, hear of the truck and then send the document.
  await time.passes(2 * MINUTE)
  const { ROUTETRACKINGID, TRACTORID } = carrier.holdings.days[id][day]
  // His document and the office's truck must both stand. Truck 43 goes by the name "Truck 207".
  expect([entriesOf(day).truck, ROUTETRACKINGID, Number(TRACTORID)]).toEqual(['Truck 207', 'BOL 2', 43])
})

test('a word on his trailer that still waits on the next day leaves the truck that his office has given him', async () => {
  const { app, time, carrier } = await startsWork()
  app.phone.network.switchTo('none')
  app.takeTrailer(62)
  void app.saveRouteDetails()
  await time.passes(MINUTE)
  const [day, { id }] = [todayMidnight(), carrier.driver('Dale')]
  // The office names the truck while the driver's trailer is still waiting on the phone.
  declare(carrier.holdings, id, day, { TRACTORID: 43 })
  app.phone.network.switchTo('4g')
  time.sleeps(DAY_UNIX)
  await time.passes(5 * MINUTE)
  // Each side has changed another fact of the same day, so the late word must carry his trailer
  // without putting the old truck back.
  expect(carrier.holdings.days[id][day]).toMatchObject({ TRACTORID: 43, TRAILERID: 62 })
  // The new day goes on with both, the office's truck and his own trailer.
  expect(app.routeData).toMatchObject({ routeTractorID: 43, routeTrailerID: 62 })
})

test('what the office says of a day right after the driver stands on an app that is killed a moment later', async () => {
  const { time, carrier, tablet, ...first } = await startsWork()
  let { app } = first
  const [day, { id }] = [dayDelta(todayMidnight(), -2), carrier.driver('Dale')]
  const { openPastManifest, getELDSummary } = await app.hands()
  const page = openPastManifest(day)
  page.fieldOf('document')['onUpdate:modelValue']('BOL 2')
  void page.exit()
  // Five seconds let his own word arrive first, so that the office's is the later one.
  await time.passes(5 * SECOND)
  declare(carrier.holdings, id, day, { ROUTETRACKINGID: 'BOL 3' })
  void getELDSummary()
  await time.passes(2 * SECOND)
  // The app has had two seconds to store the summary before it ends.
  app.life.ends()

  app = await startApp(tablet, carrier)
  // Without a network the new app can't ask again, so "BOL 3" must have been stored before the
  // kill.
  app.phone.network.switchTo('none')
  await time.passes(10 * SECOND)
  expect((await app.hands()).entriesOf(day).document).toBe('BOL 3')
})

test('what he completes yesterday with, before his phone has begun the day, says nothing of today', async () => {
  const { time, carrier, tablet, ...first } = await startsWork()
  let { app } = first
  app.phone.network.switchTo('none')
  const { takeTruck, completeVehicle } = await app.hands()
  // Truck 43 is his choice for the day that is about to end, and the following day inherits it.
  takeTruck(43)
  void app.saveRouteDetails()
  const day = todayMidnight()
  time.sleeps(DAY_UNIX)
  // Called right after the sleep, before any time has passed, so the app hasn't yet begun the new
  // day. Truck 42 is meant for the day before alone.
  void completeVehicle(day, { truck: 42, document: 'BOL 7' })
  await time.passes(2 * MINUTE)
  app.life.ends()

  app = await startApp(tablet, carrier)
  await time.passes(5 * MINUTE)
  const { entriesOf } = await app.hands()
  // Yesterday has truck 42 and the document he completed it with. Today keeps truck 43 and his
  // usual document, so neither word has slipped into the other day.
  const said = [
    { truck: 'Truck 124', document: 'BOL 7' },
    { truck: 'Truck 207', document: 'BOL 48213' },
  ]
  const days = [day, todayMidnight()]
  expect(days.map(entriesOf)).toMatchObject(said)
  const dale = { carrier, driver: carrier.driver('Dale') }
  // The carrier must tell both days in the same way. For a fact that it has no record of,
  // toldAtCarrier falls back on the driver's usual one.
  expect(days.map((day) => toldAtCarrier(dale, day))).toMatchObject(said)
})
