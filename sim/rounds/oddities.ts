// What comes between a driver and a plain visit: he halts where nobody waits for him, comes too early, or stays when he is done.
import { HOUR, MINUTE } from '../../src/core/text/units.ts'
import { errandsOf } from './changes.ts'
import { comesTo, comesToAfterTap, comesUnderRoof, halts, says, stands, takesBack, taps } from './driver.ts'
import type { Errand, Known } from './office.ts'
import { beside, between, type Spot } from './roads.ts'
import { isKilled, setNetwork, switchesOff, tell, type Visit, type Week } from './week.ts'

/** Minutes. */
export type Stay = { errand: Errand; minutes: number }
/**
 * Plays one stay from the road to its end and resolves to the visit at the errand's own place.
 * Halts elsewhere are played for their effect and are not handed back.
 */
type Oddity = (week: Week, stay: Stay) => Promise<Visit>

/**
 * The plain course that several oddities put before or after their own halts. The minutes start
 * once comesTo has resolved, so the way there does not shorten the stay.
 */
export async function visits(week: Week, { errand: { day, place }, minutes }: Stay): Promise<Visit> {
  const visit = await comesTo(week, place, day)
  await stands(week, minutes)
  return visit
}

/**
 * Goes straight along one axis, so the drawn metres are the real distance: 200 with [0, -1] is 200
 * m west. `to` must be greater than `from` and is itself not reached.
 */
const near = ({ random }: Week, spot: Spot, from: number, to: number): Spot => {
  const meters = from + random.below(to - from)
  const [north, east] = random.oneOf([
    [1, 0],
    [0, 1],
    [-1, 0],
    [0, -1],
  ])
  return beside(spot, north * meters, east * meters)
}
/**
 * Needs two digits for the hour: '08:30' gives day + 8 h + 30 min, while '8:30' would cut out '8:'
 * and end in NaN.
 */
const dueAt = ({ day, due }: Errand) => day + Number(due.slice(0, 2)) * HOUR + Number(due.slice(3)) * MINUTE

/**
 * Builds an oddity that halts once and then makes a plain visit. `where` is asked when the oddity
 * runs, so it sees the spot he is at by then. It draws before the minutes do; another order would
 * change what a seed yields. With 8 and 15 the halt takes 8 + below(7) minutes, so 15 is not
 * reached.
 */
const halting =
  (what: string, where: (week: Week, door: Spot) => Spot, shortest: number, longest: number): Oddity =>
  async (week, stay) => {
    await halts(
      week,
      where(week, stay.errand.place.door),
      shortest + week.random.below(longest - shortest),
      what,
    )
    return visits(week, stay)
  }

/**
 * The share runs from 0.2 to 0.79 of the way, clear of both ends: a draw of 30 gives 0.5, half
 * way.
 */
const somewhere = (week: Week, door: Spot) => between(week.spot, door, 0.2 + week.random.below(60) / 100)

/**
 * The minute before the tap comes on top of the stay: with 20 minutes he stands there for 21.
 */
async function saysArrival(week: Week, { errand: { place, day }, minutes }: Stay): Promise<Visit> {
  const visit = await comesTo(week, place, day)
  await stands(week, 1)
  await says(week, visit, 'arrive')
  await stands(week, minutes)
  return visit
}

export const ODDITIES = {
  plainly: visits,
  fuels: halting('fuels', somewhere, 8, 15),
  fuelsBesideCustomer: halting(
    'fuels',
    (week) => near(week, week.random.oneOf(week.town).door, 180, 260),
    8,
    15,
  ),
  eats: halting('eats', somewhere, 30, 40),
  isInTraffic: halting(
    'stands in traffic',
    (week, door) => between(door, week.spot, week.random.below(50) / 100),
    1,
    5,
  ),
  isWeighed: halting('is weighed', somewhere, 3, 6),
  takesWrongGate: halting('is at the wrong gate', (week, door) => near(week, door, 120, 250), 2, 6),
  /** He is early: they send him away until his appointment. */
  async isSentAway(week, stay) {
    const due = dueAt(stay.errand)
    // With less than 50 minutes left there is no room to be sent away and wait, so he simply makes
    // his visit.
    if (due - Date.now() < 50 * MINUTE) return visits(week, stay)
    await halts(
      week,
      stay.errand.place.door,
      4 + week.random.below(6),
      `is sent away from ${stay.errand.place.JobName}`,
    )
    const away = near(week, week.spot, 600, 4000)
    // The clock is read anew because the first halt has used some of the time. At 09:00 for 10:00
    // this gives 55 minutes; what halts needs to get there comes on top.
    await halts(week, away, (due - Date.now()) / MINUTE - 5, 'waits for his appointment')
    return visits(week, stay)
  },
  // Hands back the first visit, although he stands at the same door once more for the paper.
  async comesBackForPaper(week, stay) {
    const visit = await visits(week, stay)
    await halts(week, near(week, week.spot, 900, 3000), 2, 'looks for a paper')
    await halts(week, stay.errand.place.door, 3, 'fetches it')
    return visit
  },
  async lunchesThere(week, stay) {
    const visit = await visits(week, stay)
    await says(week, visit, 'depart')
    // The extra half hour depends on the mark on the visit, not on the call above having been
    // made.
    if (visit.saidDeparture) await stands(week, 30)
    return visit
  },
  async parksNearby(week, stay) {
    const visit = await visits(week, stay)
    await halts(week, near(week, week.spot, 100, 250), 30, 'eats')
    return visit
  },
  saysArrival,
  async saysBoth(week, stay) {
    const visit = await saysArrival(week, stay)
    await says(week, visit, 'depart')
    return visit
  },
  async tapsWrongLine(week, stay) {
    const visit = await comesTo(week, stay.errand.place, stay.errand.day)
    // Compares places by identity, so a second errand to the same customer does not count as a
    // wrong line.
    const others = errandsOf(week, stay.errand.day).filter(({ place }) => place !== stay.errand.place)
    await stands(week, 1)
    if (others.length > 0) {
      const wrong: Known = week.random.oneOf(others).place
      // There is something to take back only if the tap succeeded.
      if (await taps(week, 'arrive', wrong, stay.errand.day))
        await takesBack(week, wrong, 3 * MINUTE, stay.errand.day)
    }
    await stands(week, stay.minutes)
    return visit
  },
  async tapsEarly(week, stay) {
    const visit = await comesToAfterTap(week, stay.errand.place, 600, stay.errand.day)
    await stands(week, stay.minutes)
    return visit
  },
  async isUnderRoof(week, stay) {
    const visit = await comesUnderRoof(week, stay.errand.place, stay.errand.day)
    await stands(week, 1)
    await says(week, visit, 'arrive')
    await stands(week, 4)
    // Five minutes after he came, the trouble with the position ends and the rest of the stay goes
    // on without it. While the week is off, the app is left alone.
    if (!week.isOff) week.app.phone.position.trouble = undefined
    await stands(week, stay.minutes)
    return visit
  },
  async losesApp(week, stay) {
    const visit = await comesTo(week, stay.errand.place, stay.errand.day)
    await stands(week, 3)
    await isKilled(week)
    await stands(week, stay.minutes)
    return visit
  },
  async losesNetwork(week, stay) {
    setNetwork(week, week.isOffline)
    return visits(week, stay)
  },
  async hasEmptyBattery(week, stay) {
    const visit = await comesTo(week, stay.errand.place, stay.errand.day)
    await stands(week, 3)
    // The hour starts three minutes into the visit. After a stay of 20 minutes, the moment given
    // here is still 40 minutes away.
    switchesOff(week, Date.now() + HOUR)
    tell(week, 'at the customer')
    await stands(week, stay.minutes)
    return visit
  },
} satisfies Record<string, Oddity>
