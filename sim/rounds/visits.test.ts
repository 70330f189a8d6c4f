// A visit is one thing: whatever he taps, and whatever his office makes of the day, it stands once, at its stop, as it was.
import { expect, test } from 'vitest'
import { HOUR, MINUTE } from '../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../src/core/time/clock.ts'
import { OFF_DUTY, ON_DUTY } from '../../src/records/log/elogRow.ts'
import { entersTwice, errandsOf, plansAnew, putsOff, takesOffCopies } from './changes.ts'
import { comesTo, comesToAfterTap, drivesTo, says, takesBack, taps, tapsTwice } from './driver.ts'
import { faultsOf } from './judge.ts'
import { type Known, placesOf } from './office.ts'
import { beside, HOME } from './roads.ts'
import { awakeOverMidnight, dayIn, signsIn, signsOut } from './telling.ts'
import { EDITIONS, enters, passes, rests, setNetwork, sleepsUntil, switchesOff, type Week } from './week.ts'

type Stop = [place: Known, due: string]

/**
 * Enters the stops at once, without waiting in `week.plans`, so the day must be marked as planned
 * here. At least one stop is needed, since `enters` takes the day from the first.
 */
function sendsHim(week: Week, day: number, ...stops: Stop[]): void {
  week.plannedDays.add(day)
  enters(
    week,
    stops.map(([place, due]) => ({ day, place, due })),
  )
}

/** He is home again, and all has been sent. */
async function isRight(week: Week): Promise<void> {
  // The drive home comes first, so that his last visit has an end before the times are judged.
  // `rests` then brings back network and phone and leaves 12 minutes for sending.
  await drivesTo(week, HOME)
  await rests(week)
  expect(faultsOf(week, todayMidnight())).toEqual([])
}

async function dayOf(edition: (typeof EDITIONS)[number], ...more: Stop[]): Promise<Week> {
  const week = await dayIn(edition)
  // Without further stops nothing may be entered, as `enters` reads the first one.
  if (more.length > 0) sendsHim(week, todayMidnight(), ...more)
  await week.app.setCurrentDuty(ON_DUTY)
  await passes(week, 10 * MINUTE)
  return week
}

/**
 * Runs a test once for each edition, and puts its name in place of `%s`.
 */
const isEach = test.each(EDITIONS)

isEach('"Depart", tapped a minute before he rolls, begins no second visit (%s)', async (edition) => {
  const [plant, warehouse] = placesOf(edition)
  const week = await dayOf(edition, [plant, '10:00'], [warehouse, '11:00'])
  // Two rounds of the same two places make four visits. An extra one, begun in the minute between
  // the tap and the drive, would show as a fault.
  for (const place of [plant, warehouse, plant, warehouse]) {
    const visit = await comesTo(week, place)
    await passes(week, 12 * MINUTE)
    await says(week, visit, 'depart')
    await passes(week, MINUTE)
  }
  await isRight(week)
})

const northOf = ({ door }: Known, meters: number) => beside(door, meters)

isEach('who turns round and is back within eight minutes has been there twice (%s)', async (edition) => {
  const [plant] = placesOf(edition)
  const week = await dayOf(edition, [plant, '10:00'])
  await comesTo(week, plant)
  await passes(week, 12 * MINUTE)
  // A farm's driver has left only when he is a mile off.
  await drivesTo(week, northOf(plant, edition === 'farms' ? 4000 : 2200))
  await comesTo(week, plant)
  await passes(week, 12 * MINUTE)
  await isRight(week)
})

isEach('who moves by 300 m to park is still there (%s)', async (edition) => {
  const [customer] = placesOf(edition)
  const week = await dayOf(edition)
  await comesTo(week, customer)
  await passes(week, 12 * MINUTE)
  // He only shifts the truck, so this is `drivesTo`: the 12 minutes before and the 15 after belong
  // to the one visit that `comesTo` began.
  await drivesTo(week, northOf(customer, 300))
  await passes(week, 15 * MINUTE)
  await isRight(week)
})

isEach('who signs out at one stop, and in at the next, has been at both (%s)', async (edition) => {
  const [first, second] = placesOf(edition)
  const week = await dayOf(edition)
  await comesTo(week, first)
  await passes(week, 10 * MINUTE)
  await signsOut(week)
  // He reaches the second stop while signed out, and signs in three minutes later. The visit has
  // to count from his coming, not from the sign-in.
  await comesTo(week, second)
  await passes(week, 3 * MINUTE)
  await signsIn(week)
  await week.app.setCurrentDuty(ON_DUTY)
  await passes(week, 15 * MINUTE)
  await isRight(week)
})

isEach('"Arrive", tapped at a red light before the gate, ends when he leaves (%s)', async (edition) => {
  const [customer] = placesOf(edition)
  const week = await dayOf(edition)
  const visit = await comesToAfterTap(week, customer, edition === 'farms' ? 2500 : 600)
  // The phone may offer no "Arrive". Without this check the test could pass although the early tap
  // never took place.
  expect(visit.saidArrival).toBeDefined()
  await passes(week, 45 * MINUTE)
  await isRight(week)
})

isEach('a tap on the wrong line is taken back, and both visits are right (%s)', async (edition) => {
  const [first, second] = placesOf(edition)
  const week = await dayOf(edition)
  await comesTo(week, first)
  await passes(week, MINUTE)
  // He stands at the first stop while he taps the line of the second, so the phone is told of an
  // arrival where he is not.
  await taps(week, 'arrive', second)
  await takesBack(week, second, 3 * MINUTE)
  await passes(week, 20 * MINUTE)
  await comesTo(week, second)
  await passes(week, 30 * MINUTE)
  await isRight(week)
})

isEach('the wrong line is seen only when he comes there (%s)', async (edition) => {
  const [first, second] = placesOf(edition)
  const week = await dayOf(edition)
  await comesTo(week, first)
  await passes(week, MINUTE)
  await taps(week, 'arrive', second)
  await passes(week, 20 * MINUTE)
  await comesTo(week, second)
  // The false arrival has stood for 20 minutes and the whole drive by now. Taking it back must
  // leave the real arrival that has just happened.
  await taps(week, 'undo', second)
  await passes(week, 30 * MINUTE)
  await isRight(week)
})

isEach('he never notices the wrong line (%s)', async (edition) => {
  const [first, second] = placesOf(edition)
  const week = await dayOf(edition)
  await comesTo(week, first)
  await passes(week, MINUTE)
  await taps(week, 'arrive', second)
  await passes(week, 15 * MINUTE)
  // Nothing is taken back here, so the real arrival has to prevail over the tapped one by itself.
  await comesTo(week, second)
  await passes(week, 25 * MINUTE)
  await isRight(week)
})

isEach('a second tap, by which "Depart" stands there, is taken back (%s)', async (edition) => {
  const wrong = placesOf(edition)[2]
  const week = await dayOf(edition, [wrong, '10:00'])
  const visit = await comesTo(week, wrong)
  await says(week, visit, 'arrive')
  // The visit already has its "Arrive", so what the hasty second tap hits is "Depart", while he
  // stays another 20 minutes.
  await tapsTwice(week, visit)
  await passes(week, 20 * MINUTE)
  await isRight(week)
})

/**
 * Three editions, two hubs, and the phone left on or switched off: twelve cases.
 */
const NIGHTS = EDITIONS.flatMap((edition) =>
  [3, 2].flatMap((hub) => [false, true].map((isOff) => ({ edition, hub, isOff }))),
)

test.each(NIGHTS)(
  'the same hub every night (%o): each night has its own visit, which ends when he leaves',
  async ({ edition, hub: index, isOff }) => {
    const week = await dayOf(edition)
    const hub = placesOf(edition)[index]
    // Both days are fixed before the clock moves, because `todayMidnight` gives another day once
    // the first night is over.
    const nights = [todayMidnight(), dayDelta(todayMidnight(), 1)]
    for (const day of nights) sendsHim(week, day, [hub, '23:00'])
    for (const day of nights) {
      await sleepsUntil(week, day + 23 * HOUR)
      await week.app.setCurrentDuty(ON_DUTY)
      // The day is passed along because the stay runs past midnight, yet belongs to the plan of
      // the evening before.
      const visit = await comesTo(week, hub, day)
      await passes(week, MINUTE)
      // At the hub with index 2 he taps "Arrive" himself; at the other one he taps nothing.
      if (index === 2) {
        await says(week, visit, 'arrive')
        expect(visit.saidArrival, 'the time of his "Arrive"').toBeDefined()
      }
      await passes(week, 10 * MINUTE)
      // The phone stays dark until 2:00, so it misses most of the stay.
      if (isOff) switchesOff(week, dayDelta(day, 1) + 2 * HOUR)
      await passes(week, 2 * HOUR)
      await drivesTo(week, HOME)
      // From 23:00, the waits of 1 and 10 minutes, two hours and this hour add up to 2:11 without
      // the drives. So a phone that was switched off is on again before his duty ends.
      await passes(week, HOUR)
      await week.app.setCurrentDuty(0)
    }
    await isRight(week)
  },
)

isEach(
  'the same customer after midnight, night after night: each night has its own visit (%s)',
  async (edition) => {
    const week = await dayOf(edition)
    const [, , , hub] = placesOf(edition)
    for (const night of [1, 2]) sendsHim(week, dayDelta(todayMidnight(), night), [hub, '01:00'])
    for (let night = 0; night < 2; night++) {
      // Reckoned anew in each round. The first night ends after midnight, so "today" has moved on
      // by one and the second round aims at the next midnight.
      const midnight = dayDelta(todayMidnight(), 1)
      await sleepsUntil(week, midnight - 2 * HOUR)
      // He goes on duty at 22:00, so his shift is already running when the day changes, and he
      // comes for the stop after 0:30.
      await week.app.setCurrentDuty(ON_DUTY)
      await sleepsUntil(week, midnight + 30 * MINUTE)
      await comesTo(week, hub, midnight)
      await passes(week, 20 * MINUTE)
      await drivesTo(week, HOME)
      await week.app.setCurrentDuty(0)
    }
    await isRight(week)
  },
)

isEach('the office plans the day anew while he is under way (%s)', async (edition) => {
  const [first, second, wrong] = placesOf(edition)
  const week = await dayOf(edition, [wrong, '10:00'])
  await comesTo(week, first)
  await passes(week, 12 * MINUTE)
  await comesTo(week, second)
  await passes(week, 12 * MINUTE)
  const visit = await comesTo(week, wrong)
  await says(week, visit, 'arrive')
  await passes(week, 8 * MINUTE)
  // The new plan arrives eight minutes into a visit whose arrival he has tapped. That visit must
  // go on under the new plan, and the two finished ones must keep their times.
  plansAnew(week, errandsOf(week, todayMidnight()))
  await passes(week, 12 * MINUTE)
  await isRight(week)
})

isEach('a day that was entered twice loses its first copy (%s)', async (edition) => {
  const [first, second] = placesOf(edition)
  const week = await dayOf(edition)
  entersTwice(week, errandsOf(week, todayMidnight()))
  await comesTo(week, first)
  await passes(week, 12 * MINUTE)
  await comesTo(week, second)
  await passes(week, 3 * MINUTE)
  // The copies go when one visit is finished and another has run for three minutes, so both kinds
  // have to outlive the removal.
  takesOffCopies(week, errandsOf(week, todayMidnight()))
  await passes(week, 12 * MINUTE)
  await isRight(week)
})

isEach("a farm or customer due at 23:30, reached at 0:20, is that night's (%s)", async (edition) => {
  const week = await dayOf(edition)
  const [, , , hub] = placesOf(edition)
  const [today, tomorrow] = [todayMidnight(), dayDelta(todayMidnight(), 1)]
  for (const day of [today, tomorrow]) sendsHim(week, day, [hub, '23:30'])
  await week.app.setCurrentDuty(OFF_DUTY)
  await sleepsUntil(week, today + 23 * HOUR)
  await week.app.setCurrentDuty(ON_DUTY)
  // From 23:00, 80 minutes lead to 0:20.
  await passes(week, 80 * MINUTE)
  // By now `todayMidnight` would give the next day, which has a stop at this same hub. Hence the
  // day that was kept from before.
  await comesTo(week, hub, today)
  await passes(week, 20 * MINUTE)
  await drivesTo(week, HOME)
  await week.app.setCurrentDuty(OFF_DUTY)
  // The second night he comes before the stop is due, so the two nights reach the same hub on
  // either side of midnight.
  await sleepsUntil(week, tomorrow + 22.5 * HOUR)
  await week.app.setCurrentDuty(ON_DUTY)
  await passes(week, 10 * MINUTE)
  await comesTo(week, hub, tomorrow)
  await passes(week, 20 * MINUTE)
  await isRight(week)
})

isEach('a route that is entered after he has been there has the true times (%s)', async (edition) => {
  const week = await dayOf(edition)
  const [, , , third, fourth] = placesOf(edition)
  for (const place of [third, fourth]) {
    await comesTo(week, place)
    await passes(week, 13 * MINUTE)
  }
  await drivesTo(week, HOME)
  await passes(week, 5 * MINUTE)
  // Both visits are over and he is home when the stops are entered, so their times can come only
  // from what was noted earlier.
  sendsHim(week, todayMidnight(), [third, '06:30'], [fourth, '07:00'])
  await isRight(week)
})

isEach('a stop where he stands, without a network, is put off until tomorrow (%s)', async (edition) => {
  const week = await dayOf(edition)
  const [first, second] = placesOf(edition)
  await comesTo(week, first)
  await passes(week, 12 * MINUTE)
  // Set on the carrier directly, so `week.isOffline` stays false. `setNetwork` in `rests` would
  // therefore return at once, and the network has to be restored by hand below.
  week.carrier.suffer({ kind: 'down', times: Infinity })
  await comesTo(week, second)
  await passes(week, 5 * MINUTE)
  // All errands but the first, where he has already been, move to another day while he stands at
  // the second.
  putsOff(week, errandsOf(week, todayMidnight()).slice(1))
  await passes(week, 12 * MINUTE)
  week.carrier.suffer()
  await passes(week, 12 * MINUTE)
  await drivesTo(week, HOME)
  await rests(week)
  // Judged for tomorrow, where the stop has gone; `isRight` would judge today.
  expect(faultsOf(week, dayDelta(todayMidnight(), 1))).toEqual([])
})

const LATE = EDITIONS.flatMap((edition) => [false, true].map((isLate) => ({ edition, isLate })))

test.each(LATE)(
  'the office plans the day anew, and his phone hears of it after midnight only (%o)',
  async ({ edition, isLate }) => {
    const week = await dayOf(edition)
    const [first, second] = placesOf(edition)
    const today = todayMidnight()
    week.plannedDays.add(today)
    // The network goes before the plan changes, so the phone cannot hear of it. It comes back in
    // `rests`, after midnight in both cases.
    setNetwork(week, false)
    plansAnew(week, errandsOf(week, today))
    await comesTo(week, first)
    await passes(week, 20 * MINUTE)
    if (isLate) {
      await drivesTo(week, HOME)
      await week.app.setCurrentDuty(OFF_DUTY)
      // In the late case the second visit itself crosses midnight: from 23:30, the 45 minutes
      // there end at 0:15 or later.
      await sleepsUntil(week, today + 23.5 * HOUR)
      await week.app.setCurrentDuty(ON_DUTY)
    }
    await comesTo(week, second, today)
    await passes(week, 45 * MINUTE)
    await drivesTo(week, HOME)
    await week.app.setCurrentDuty(OFF_DUTY)
    // In the early case he is done during the day, so the clock still has to be taken over
    // midnight before the network returns.
    if (!isLate) await awakeOverMidnight(week)
    await isRight(week)
  },
)
