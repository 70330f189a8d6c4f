// Without a network, the driver corrects a past day on one phone. Then he goes on with another one, and the carrier hears
// that one first.
import { expect, test } from 'vitest'
import { DOWNLOAD_ELD_TO_DEVICE, GET_ELDUSER_SETTINGS, GET_JOBS } from '../../../src/core/commands.ts'
import { DAY_UNIX, HOUR, MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { dayDelta, setHomeTimeZone, todayMidnight } from '../../../src/core/time/clock.ts'
import { type HomeTimeZone, timezoneList } from '../../../src/records/app/timezoneList.ts'
import { DRIVING, ON_DUTY } from '../../../src/records/log/elogRow.ts'
import { openCarrier } from '../../carrier/carrier.ts'
import { declare } from '../../carrier/holdings.ts'
import { type App, type Handset, newHandset, startApp } from '../../restart/startApp.ts'
import { steppedTime } from '../../time.ts'
import { toldAtCarrier } from './atCarrier.ts'

/**
 * The id behind 'Truck 207' in the expectations below: the phone's entries answer with the name,
 * while the carrier's record of a day holds the id as TRACTORID.
 */
const TRUCK_207 = 43

/**
 * Gives a test one stepped clock, one carrier and two handsets, with the steps that the stories
 * share. A handset outlives the app that runs on it: a test ends the app with life.ends() and
 * later gives the same handset to startApp again, so that what was saved there without a network
 * can still go up.
 */
function beginning() {
  setHomeTimeZone(-6, false)
  const time = steppedTime('2026-06-10T07:00')
  const carrier = openCarrier()
  // The sign-in isn't awaited, because the zone is chosen a second after it has begun, and the
  // clock moves on only where a test lets time pass. A zone left undefined becomes
  // timezoneList[2], also when begins() hands it on.
  const signsIn = async (app: App, zone = timezoneList[2]) => {
    await time.passes(20 * SECOND)
    void app.signIn(carrier.driver('Dale'))
    await time.passes(SECOND)
    app.choosesZone(zone)
    await time.passes(2 * MINUTE)
  }
  const begins = async (handset: Handset, zone?: HomeTimeZone) => {
    const app = await startApp(handset, carrier)
    await signsIn(app, zone)
    return app
  }
  /** The driver takes other vehicles while this phone has no network, and then lays it aside. */
  const changes = async (left: App, vehicle: { trailer: number; truck?: number }) => {
    // The network goes first. Otherwise the carrier could hear of the change at once, and nothing
    // would be left waiting on this handset.
    left.phone.network.switchTo('none')
    const { takeTruck } = await left.hands()
    left.takeTrailer(vehicle.trailer)
    // A call that names only a trailer leaves him with the truck he already has.
    if (vehicle.truck) takeTruck(vehicle.truck)
    void left.saveRouteDetails()
    await time.passes(2 * MINUTE)
    left.life.ends()
  }
  return { time, carrier, signsIn, begins, changes, first: newHandset(), second: newHandset('second') }
}

// In each row the first phone gets BOL 2 without a network, and the second one signs in
// afterwards. If BOL 3 is written there, it is the later word and must not give way when the first
// phone comes back with BOL 2. If nothing is written there, BOL 2 must still reach the carrier,
// though another phone was heard in between.
test.each([
  { stands: 'the later of both words', later: 'BOL 3', isRestarted: false, document: 'BOL 3' },
  { stands: 'the later of both words after a restart', later: 'BOL 3', isRestarted: true, document: 'BOL 3' },
  { stands: 'his only word', later: undefined, isRestarted: true, document: 'BOL 2' },
  { stands: 'what he certified it with', isCertified: true, isRestarted: true, document: 'BOL 2' },
])(
  'of a past day that two phones have corrected stands $stands',
  async ({ later, isCertified, isRestarted, document }) => {
    const { time, carrier, signsIn, begins, first, second } = beginning()
    const { id } = carrier.driver('Dale')
    // The clock starts on June 10, so this is the midnight of June 8. The story stays within one
    // day, and both phones mean the same day by it.
    const day = dayDelta(todayMidnight(), -2)
    const corrects = async (app: App, text: string) => {
      const { openPastManifest } = await app.hands()
      const page = openPastManifest(day)
      // Calls the handler that the field would call when he types, so the text takes the same way
      // as on the page.
      page.fieldOf('document')['onUpdate:modelValue'](text)
      void page.exit()
      await time.passes(2 * MINUTE)
    }
    const left = await begins(first)
    left.phone.network.switchTo('none')
    // Certifying takes another way than the page of the past manifest: the document is handed over
    // together with the completion of the day.
    if (isCertified) void (await left.hands()).completeVehicle(day, { document: 'BOL 2' })
    else await corrects(left, 'BOL 2')
    await time.passes(2 * MINUTE)
    left.life.ends()
    const other = await begins(second)
    if (later) await corrects(other, later)
    other.life.ends()
    // The office changes something else of that day.
    declare(carrier.holdings, id, day, { TRACTORID: TRUCK_207 })

    // The app is started without begins(), since in the rows with a restart it has to reload
    // itself before he signs in.
    let again = await startApp(first, carrier)
    if (isRestarted) {
      // The carrier has rejected this phone's key, because Dale has signed in on the other one since.
      await time.passes(2 * MINUTE)
      // The one reload proves that the phone has noticed the rejection. The test then starts the
      // app anew on the same handset, where BOL 2 has to have survived.
      expect(again.phone.lifeCycle.reloads).toBe(1)
      again = await startApp(first, carrier)
    }
    await signsIn(again)
    const { entriesOf } = await again.hands()
    const known = carrier.holdings.days[id][day]
    // The first document is what the phone shows, the second what the carrier holds. Number() lets
    // the truck's id match whether it is held as a number or as text.
    expect([entriesOf(day).document, known.ROUTETRACKINGID, Number(known.TRACTORID)]).toEqual([
      ...[document, document],
      TRUCK_207,
    ])
  },
)

// He takes trailer 62, 'Trailer 5311'. If the office names 63 afterwards, 'Trailer 4807' stands.
// If it changes only the document, that must not count as a word about the trailer, and 5311
// stands.
test.each([
  { saidSince: 'nothing', trailer: 'Trailer 5311' },
  { saidSince: 'another trailer', office: { TRAILERID: 63 }, trailer: 'Trailer 4807' },
  { saidSince: 'another document', office: { ROUTETRACKINGID: 'BOL 3' }, trailer: 'Trailer 5311' },
])(
  'the trailer that he took without a network stands the day after, when another phone was heard first and the office has said $saidSince',
  async ({ office, trailer }) => {
    const { time, carrier, begins, changes, first, second } = beginning()
    const { id } = carrier.driver('Dale')
    // Taken before the clock sleeps for a day. Later on, todayMidnight() would name the next day,
    // and the test would look at the wrong one.
    const day = todayMidnight()
    const left = await begins(first)
    await changes(left, { trailer: 62 })
    time.sleeps(DAY_UNIX)
    const other = await begins(second)
    other.life.ends()
    if (office) declare(carrier.holdings, id, day, office)

    const again = await begins(first)
    await time.passes(3 * MINUTE)
    const { entriesOf } = await again.hands()
    const atCarrier = toldAtCarrier({ carrier, driver: carrier.driver('Dale') }, day)
    expect([entriesOf(day).trailer, atCarrier.trailer]).toEqual([trailer, trailer])
  },
)

// Truck and trailer are judged apart. He takes truck 43 and trailer 62 offline; an office word
// about trailer 63 replaces only the trailer, and driving on the other phone, which still has
// Truck 118, replaces only the truck.
test.each([
  { stand: 'truck and trailer', truck: 'Truck 207', trailer: 'Trailer 5311' },
  { stand: 'the truck', office: { TRAILERID: 63 }, truck: 'Truck 207', trailer: 'Trailer 4807' },
  { stand: 'the trailer', drivesElsewhere: true, truck: 'Truck 118', trailer: 'Trailer 5311' },
  {
    stand: 'truck and trailer, though his log is late,',
    lateBy: 90,
    truck: 'Truck 207',
    trailer: 'Trailer 5311',
  },
])(
  'of what he took without a network $stand stands on the same day, when another phone was heard first',
  async ({ office, drivesElsewhere, lateBy = 0, truck, trailer }) => {
    const { time, carrier, begins, changes, first, second } = beginning()
    const { id } = carrier.driver('Dale')
    const left = await begins(first)
    await changes(left, { trailer: 62, truck: TRUCK_207 })
    time.sleeps(HOUR)
    const other = await begins(second)
    if (drivesElsewhere) void other.become({ duty: DRIVING })
    await time.passes(5 * MINUTE)
    other.life.ends()
    if (office) declare(carrier.holdings, id, todayMidnight(), office)
    // Two log downloads of 90 seconds each make three minutes, well within the time that passes
    // below. The changes have to wait for the log and not be dropped.
    if (lateBy)
      carrier.suffer({ kind: 'slow', ms: lateBy * SECOND, command: DOWNLOAD_ELD_TO_DEVICE, times: 2 })

    const again = await begins(first)
    await time.passes(10 * MINUTE)
    const atCarrier = toldAtCarrier({ carrier, driver: carrier.driver('Dale') }, todayMidnight())
    const { entriesOf } = await again.hands()
    const here = entriesOf(todayMidnight())
    expect([here.truck, here.trailer, atCarrier.truck, atCarrier.trailer]).toEqual([
      ...[truck, trailer],
      ...[truck, trailer],
    ])
  },
)

// BOL A waits on the first phone and must not win in any row: BOL B was said later on the second
// phone, and BOL C, where given, later still on the first.
test.each([
  { stands: 'what he has said there', document: 'BOL B' },
  { stands: 'what he says once he is back', since: 'BOL C', document: 'BOL C' },
  { stands: 'what he has said there', isAnswerLost: true, document: 'BOL B' },
])(
  'of the document that waited while he went on with another phone stands $stands, though the job list is late (%#)',
  async ({ since, isAnswerLost, document }) => {
    const { time, carrier, signsIn, begins, first, second } = beginning()
    const says = async (app: App, routeTrackingID: string) => {
      Object.assign(app.routeData, { routeTrackingID })
      void app.saveRouteDetails()
      await time.passes(2 * MINUTE)
    }
    const left = await begins(first)
    left.phone.network.switchTo('none')
    await says(left, 'BOL A')
    left.life.ends()
    const other = await begins(second)
    await says(other, 'BOL B')
    other.life.ends()

    const again = await startApp(first, carrier)
    if (isAnswerLost) {
      carrier.suffer({ kind: 'loses replies', command: GET_ELDUSER_SETTINGS })
      // This sign-in fails for want of the reply. Without the catch, its rejection would go
      // unhandled, and Vitest would fail the run for that.
      again.signIn(carrier.driver('Dale')).catch(() => 'no answer')
      await time.passes(MINUTE)
    }
    carrier.suffer({ kind: 'down', command: GET_JOBS })
    await signsIn(again)
    if (since) await says(again, since)
    // The phone spends a quarter of an hour without a job list. Only then does suffer() without an
    // argument end the trouble, and BOL A gets its last chance to come through wrongly.
    await time.passes(15 * MINUTE)
    carrier.suffer()
    await time.passes(10 * MINUTE)
    const atCarrier = toldAtCarrier({ carrier, driver: carrier.driver('Dale') }, todayMidnight())
    expect([again.routeData.routeTrackingID, atCarrier.document]).toEqual([document, document])
  },
)

test('the trailer that he took on another phone stands, though the older one that he had made here gets its id first', async () => {
  const { time, carrier, begins, first, second } = beginning()
  const left = await begins(first)
  left.phone.network.switchTo('none')
  // Storing and the passing of time run side by side. If storeTrailer were awaited alone, nobody
  // would move the clock on for it.
  const [made] = await Promise.all([left.storeTrailer('Van 9'), time.passes(6 * SECOND)])
  left.takeTrailer(made![0])
  void left.saveRouteDetails()
  await time.passes(MINUTE)
  left.life.ends()
  const other = await begins(second)
  other.takeTrailer(63)
  void other.saveRouteDetails()
  await time.passes(MINUTE)
  other.life.ends()

  carrier.suffer({ kind: 'down', command: GET_JOBS })
  const again = await begins(first)
  await time.passes(5 * MINUTE)
  carrier.suffer()
  await time.passes(10 * MINUTE)
  const atCarrier = toldAtCarrier({ carrier, driver: carrier.driver('Dale') }, todayMidnight())
  const { entriesOf } = await again.hands()
  expect([entriesOf(todayMidnight()).trailer, atCarrier.trailer]).toEqual(['Trailer 4807', 'Trailer 4807'])
})

// The hours matter: he starts at 07:00, speaks on the second phone soon after 21:00, and six hours
// later it is about 03:00 on the next day. So `day` is kept from the start, and both words must
// land on it.
test('what he said of a day on two phones stands, when the job list comes back only on the next one', async () => {
  const { time, carrier, begins, changes, first, second } = beginning()
  const day = todayMidnight()
  await changes(await begins(first), { trailer: 62 })
  time.sleeps(14 * HOUR)
  const other = await begins(second)
  Object.assign(other.routeData, { routeTrackingID: 'BOL B' })
  void other.saveRouteDetails()
  await time.passes(MINUTE)
  other.life.ends()

  carrier.suffer({ kind: 'down', command: GET_JOBS })
  const back = await begins(first)
  back.life.ends()
  time.sleeps(6 * HOUR)
  carrier.suffer()
  // Nobody signs in this time; the app has to go on with the sign-in that was made in the evening.
  const again = await startApp(first, carrier)
  await time.passes(10 * MINUTE)
  const { entriesOf } = await again.hands()
  const said = { trailer: 'Trailer 5311', document: 'BOL B' }
  expect(entriesOf(day)).toMatchObject(said)
  expect(toldAtCarrier({ carrier, driver: carrier.driver('Dale') }, day)).toMatchObject(said)
})

// In each row a single field is entered, so it must be enough by itself to make the phone report.
// The co-driver is entered as a number and expected at the carrier as text, and toMatchObject
// tells the two apart.
test.each([
  { what: 'odometer', entered: { startOdometerAOBRD: 412_100 }, heard: { STARTODOMETERAOBRD: 412_100 } },
  {
    what: 'co-driver, before his first job list came,',
    hasNoList: true,
    entered: { routeCoDriverID: 50224 },
    heard: { CODRIVERID: '50224' },
  },
  {
    what: 'co-driver, when he is at work before the job list comes,',
    isListLate: true,
    entered: { routeCoDriverID: 50224 },
    heard: { CODRIVERID: '50224' },
  },
])(
  'the $what that he entered without a network is heard, though he has changed nothing else',
  async (his) => {
    const { time, carrier, begins, first, second } = beginning()
    const { id } = carrier.driver('Dale')
    // The list is withheld only during the first sign-in, so that he enters the co-driver on a
    // phone that has never had one.
    if (his.hasNoList) carrier.suffer({ kind: 'down', command: GET_JOBS })
    const left = await begins(first)
    carrier.suffer()
    left.phone.network.switchTo('none')
    Object.assign(left.routeData, his.entered)
    void left.saveRouteDetails()
    await time.passes(2 * MINUTE)
    left.life.ends()
    const other = await begins(second)
    other.life.ends()

    if (his.isListLate) carrier.suffer({ kind: 'down', command: GET_JOBS })
    const again = await begins(first)
    void again.become({ duty: ON_DUTY })
    await time.passes(2 * MINUTE)
    carrier.suffer()
    await time.passes(5 * MINUTE)
    expect(carrier.holdings.days[id][todayMidnight()]).toMatchObject(his.heard)
  },
)

test('what he changed on a past day goes up from another home terminal, too', async () => {
  const { time, carrier, begins, changes, first, second } = beginning()
  const left = await begins(first)
  left.phone.network.switchTo('none')
  // The phone begins the next day without having heard of its route from the carrier.
  time.sleeps(DAY_UNIX)
  await time.passes(2 * MINUTE)
  await changes(left, { trailer: 62 })
  time.sleeps(DAY_UNIX)
  const other = await begins(second)
  other.life.ends()

  const again = await begins(first, timezoneList[3])
  await time.passes(3 * MINUTE)
  const { db } = await again.hands()
  // An empty table means that no change is left waiting on the phone.
  expect(await db.read('SELECT * FROM routedetails')).toEqual([])
  // The test names no day here, because midnight in another zone is another moment. It looks for
  // trailer 62 in all days that the carrier holds for him.
  const told = Object.values(carrier.holdings.days[carrier.driver('Dale').id])
  expect(told.map(({ TRAILERID }) => Number(TRAILERID))).toContain(62)
})
