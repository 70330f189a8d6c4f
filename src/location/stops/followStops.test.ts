/*
 * Feeds single positions to `followStops` and `leaveStops` and checks what they leave behind:
 * visits, yard notices, the time when the radius was left, and the stored snapshot. Positions are
 * written as text, such as '7:20 at 5, 25 m/s' for a time, a mile on a test road and a speed. Each
 * test begins with `signsIn`, which sets up the clock, carrier, phone and driver; only then can a
 * test set duty, route or engine to its own values. Followed as work, a first position can also
 * begin the day, which `leaveStops` doesn't do.
 */
import { expect, onTestFinished, test } from 'vitest'
import { openCarrier } from '../../../sim/carrier/carrier.ts'
import { driverPhone, signIn } from '../../../sim/carrier/driverPhone.ts'
import { steppedTime } from '../../../sim/time.ts'
import { noteSettings, setConfigID } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { snapshotFile } from '../../config/snapshot/storeJobState.ts'
import { build, buildOf, type EditionFlags } from '../../core/build.ts'
import { MINUTE } from '../../core/text/units.ts'
import { dayDelta, setHomeTimeZone } from '../../core/time/clock.ts'
import { readDay } from '../../elog/changeDay.ts'
import { phone } from '../../platform/phone.ts'
import type { Fix } from '../../platform/senses/position.ts'
import { appState } from '../../records/app/appState.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { duty } from '../../records/log/duty.ts'
import { type DaySummary, eldSummaryObj } from '../../records/log/eldSummaryObj.ts'
import { LEFT_RADIUS, OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import { jobList, YARD } from '../../records/route/jobList.ts'
import { routeData } from '../../records/route/routeData.ts'
import { followStops, leaveStops } from './followStops.ts'
import { hearOf, knownVisits } from './routeDay.ts'
import { clock, DAY, dayOf, seen, stop } from './testing/road.ts'
import { yardNoticed } from './yard.ts'

/** At seven in the morning; the road's times are in UTC. */
async function signsIn(edition: Partial<EditionFlags> = {}) {
  const time = steppedTime('2026-06-10T07:00')
  // `build` is shared by all tests and changed by the edition that a test asks for, so it gets its
  // usual flags back afterwards.
  onTestFinished(() => void Object.assign(build, buildOf()))
  const carrier = openCarrier()
  await driverPhone(carrier, edition)
  signIn(carrier.driver('Dale'))
  // Midnight must fall at 0:00 UTC, or the road's times would belong to another log day than
  // `DAY`.
  setHomeTimeZone(0, true)
  Object.assign(routeData, { RouteID: 4710 })
  return time
}

test.each([
  { first: '7:00 at 0', notices: ['in yard', 'in yard', 'in yard'] },
  // The phone was off when he drove home yesterday.
  { first: '7:00 at 40, 25 m/s', notices: ['left yard', 'left yard', 'left yard'] },
  { first: '7:00 at 40', notices: ['left yard', 'left yard', 'left yard'] },
])("after a night at yesterday's yard the day begins $first: $notices", async ({ first, notices }) => {
  await signsIn()
  const yard = stop('Yard', 0, { JobID: 7, JobLocationBased: YARD })
  // He arrived at 23:00 the evening before, and there is no departure. So the morning begins with
  // a stay at the yard that is still open.
  const arrived = { ...yard, ItemStart: clock('-2:00'), ItemArrive: clock('-1:00') }
  const yesterday = dayOf([arrived]).map((item) => ({ ...item, routeDay: dayDelta(DAY, -1) }))
  jobList.joblistAll = [...yesterday, ...dayOf([yard, stop('Mill', 90)])]
  // The visits learn of last night's stay only from the times that the carrier has for the stop.
  hearOf(yesterday)

  const heard: string[] = []
  onTestFinished(yardNoticed.on((where) => heard.push(where)))
  const fix = seen(first)
  // The same place is sent three times, five seconds apart, and each position has to bring its
  // notice anew. The answer must not change after the first one.
  for (const seconds of [0, 5, 10]) followStops({ ...fix, at: fix.at + seconds * 1000 }, true)
  expect(heard).toEqual(notices)
})

const live = (fix: Fix) => followStops(fix, true)

test('a position that comes while he signs out is no halt, and counts when he stays signed in', async () => {
  await signsIn()
  appState.logoutInProcess = true
  live(seen('7:00 at 40'))
  expect(knownVisits()).toEqual([])
  appState.logoutInProcess = false
  live(seen('7:01 at 40'))
  // One position that counts makes two entries, because the first one at work also adds the start
  // of the day. The position at 7:00 has left nothing behind.
  expect(knownVisits()).toHaveLength(2)
})

// A choice of On Duty shortly before the first position moves the start back to it, from 6:51 to
// 6:47. Off Duty doesn't, nor does a choice made at 20:00 the evening before. No start is noted
// while he isn't followed as at work, or while he still works on yesterday's log.
test.each([
  { chosen: ON_DUTY, at: '6:47', begins: '6:47' },
  { chosen: OFF_DUTY, at: '6:47', begins: '6:51' },
  { chosen: ON_DUTY, at: '-4:00', begins: '6:51' },
  { chosen: ON_DUTY, at: '6:47', begins: undefined, follow: leaveStops },
  { chosen: ON_DUTY, at: '6:47', begins: undefined, unfinishedDay: dayDelta(DAY, -1) },
])(
  'the first position comes at 6:51, he has chosen duty $chosen at $at, and works on day $unfinishedDay: today begins at $begins',
  async ({ chosen, at, begins, follow = live, unfinishedDay = 0 }) => {
    await signsIn()
    Object.assign(duty, { chosenDuty: chosen, chosenAt: clock(at) })
    Object.assign(jobList, { unfinishedDay })
    follow(seen('6:51 at 0'))
    expect(knownVisits().find(({ place }) => place === 'start')?.came).toBe(begins && clock(begins))
  },
)

// Three halts are 7:00 at the start, 7:40 ten miles off and 8:00 back again; the positions at 25
// m/s are no halts. With an empty `way` the middle one is missing, which leaves two. Only who is
// off duty by his own choice, while the known engine of his truck stands still, is taken to be in
// another car, and then just the first halt remains.
test.each([
  { who: 'has lunch in another car', halts: 1 },
  { who: 'forgets On Duty, in a truck whose engine nobody knows', isKnown: false, halts: 3 },
  { who: 'forgets On Duty, with an engine that was last heard at 50 mph', rawSpeed: 50, halts: 3 },
  { who: 'works on', duty: ON_DUTY, halts: 3 },
  { who: 'works on, and only turns round', duty: ON_DUTY, way: [], halts: 2 },
  { who: 'rests as his phone assumes, and only turns round', chosen: ON_DUTY, way: [], halts: 2 },
])(
  'who $who from 7:10 on, and is back at 8:00, has halted $halts times',
  async ({
    duty: currentDuty = OFF_DUTY,
    chosen = currentDuty,
    isKnown = true,
    rawSpeed = 0,
    way = ['7:40 at 10'],
    halts,
  }) => {
    await signsIn()
    const engine = isKnown ? 'ECM 118' : ''
    // The setting names the truck of the route, 118, and the day. An empty `engine` stands for a
    // truck whose engine isn't known.
    noteSettings({ TRUCK_STANDS: JSON.stringify([{ truck: 118, engine, day: DAY }]) })
    Object.assign(routeData, { routeTractorID: 118 })
    Object.assign(obdData, { rawSpeed })
    // The first halt comes before the duty is set, so it counts in every case. His choice at 7:10
    // can affect only what follows.
    leaveStops(seen('7:00 at 0'))
    Object.assign(duty, { currentDuty, chosenDuty: chosen, chosenAt: clock('7:10') })
    for (const position of ['7:20 at 5, 25 m/s', '7:21 at 6, 25 m/s', ...way, '8:00 at 0'])
      leaveStops(seen(position))
    expect(knownVisits()).toHaveLength(halts)
  },
)

// 200 miles are about 174 nautical miles, beyond both limits. The claim decides on the 100 and on
// the row in the log, but not on the 150. Off work, or with an edition that lacks the exemption,
// neither is noted.
test.each<{
  who: string
  isClaimed?: number
  isAtWork?: boolean
  edition?: Partial<EditionFlags>
  has: number[]
  told: number
}>([
  { who: 'claims the exemption', has: [100, 150], told: 1 },
  { who: 'does not claim it', isClaimed: 0, has: [150], told: 0 },
  { who: 'is there in his own car', isAtWork: false, has: [], told: 0 },
  { who: 'works with an edition without it', edition: {}, has: [], told: 0 },
])(
  'who is 200 miles off, and $who, has left the radius of $has air miles',
  async ({ isClaimed = 1, isAtWork = true, edition = { waste: 1 }, has, told }) => {
    const time = await signsIn(edition)
    setConfigID('SHORT_HAUL_100_EXCEPTION', isClaimed)
    jobList.joblistAll = dayOf([stop('Yard', 0)])
    followStops(seen('7:00 at 200'), isAtWork)
    // The row reaches the log only after `followStops` has returned.
    await time.settled()
    const { outside100Nautical, outsideNonCDL150Nautical } = jobList.joblistAll[1]
    const left = { 100: outside100Nautical, 150: outsideNonCDL150Nautical }
    // The time noted must be that of the position itself.
    expect([100, 150].filter((miles) => left[miles as 100] === clock('7:00'))).toEqual(has)
    expect((await readDay(DAY)).filter(({ status }) => status === LEFT_RADIUS)).toHaveLength(told)
  },
)

test('what a position changes outlasts the app; a truck that stands on changes nothing', async () => {
  const time = await signsIn({ waste: 1 })
  appState.memorySnapShotLoaded = true
  eldSummaryObj.days = [{ RouteDay: DAY } as DaySummary]
  jobList.joblistAll = dayOf([stop('Yard', 0)])
  const file = snapshotFile(getPeopleID())
  const isStored = async (position: string) => {
    // The file is emptied first, so any text found later was stored because of this position.
    await phone.files.write(file, '')
    followStops(seen(position), true)
    // The two minutes give the store time to write, and keep the clock in step with the positions,
    // which also come two minutes apart.
    await time.passes(2 * MINUTE)
    const read = await phone.files.readText(file)
    return read.ok && read.value !== ''
  }
  expect(await isStored('7:00 at 0')).toBe(true)
  expect(await isStored('7:02 at 0')).toBe(false)
  // To another customer next door.
  expect(await isStored('7:04 at 0.04')).toBe(true)
  // Leaving the halt is a change of its own. These two positions get it stored beforehand, so that
  // the next check sees only what the road adds.
  for (const position of ['7:06 at 10, 25 m/s', '7:08 at 12, 25 m/s']) await isStored(position)
  // On the road, only the distance from the yard grows.
  expect(await isStored('7:10 at 20, 25 m/s')).toBe(true)
})
