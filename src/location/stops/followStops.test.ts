import { expect, onTestFinished, test } from 'vitest'
import { openCarrier } from '../../../sim/carrier/carrier.ts'
import { driverPhone, signIn } from '../../../sim/carrier/driverPhone.ts'
import { steppedTime } from '../../../sim/time.ts'
import { build, buildOf } from '../../core/build.ts'
import { dayDelta, setHomeTimeZone } from '../../core/time/clock.ts'
import { duty } from '../../records/log/duty.ts'
import { OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import { jobList, YARD } from '../../records/route/jobList.ts'
import { routeData } from '../../records/route/routeData.ts'
import { followStops } from './followStops.ts'
import { hearOf, knownVisits } from './routeDay.ts'
import { clock, DAY, dayOf, seen, stop } from './testing/road.ts'
import { yardNoticed } from './yard.ts'

/** At seven in the morning; the road's times are in UTC. */
async function signsIn(): Promise<void> {
  steppedTime('2026-06-10T07:00')
  const carrier = openCarrier()
  await driverPhone(carrier)
  signIn(carrier.driver('Dale'))
  setHomeTimeZone(0, true)
  Object.assign(routeData, { RouteID: 4710 })
}

const fixOf = (text: string) => {
  const { speed, accuracy, ...where } = seen(text)
  return { ...where, speedMetersPerSecond: speed, accuracyMeters: accuracy }
}

test.each([
  { first: '7:00 at 0', notices: ['in yard', 'in yard', 'in yard'] },
  // The phone was off when he drove home yesterday.
  { first: '7:00 at 40, 25 m/s', notices: ['left yard', 'left yard', 'left yard'] },
])("after a night at yesterday's yard the day begins $first: $notices", async ({ first, notices }) => {
  await signsIn()
  const yard = stop('Yard', 0, { JobID: 7, JobLocationBased: YARD })
  const arrived = { ...yard, ItemStart: clock('-2:00'), ItemArrive: clock('-1:00') }
  const yesterday = dayOf([arrived]).map((item) => ({ ...item, routeDay: dayDelta(DAY, -1) }))
  jobList.joblistAll = [...yesterday, ...dayOf([yard, stop('Mill', 90)])]
  hearOf(yesterday)

  const heard: string[] = []
  onTestFinished(yardNoticed.on((where) => heard.push(where)))
  const fix = fixOf(first)
  for (const seconds of [0, 5, 10]) followStops({ ...fix, at: fix.at + seconds * 1000 }, true)
  expect(heard).toEqual(notices)
})

test.each([
  { chosen: ON_DUTY, at: '6:47', begins: '6:47' },
  { chosen: OFF_DUTY, at: '6:47', begins: '6:51' },
  { chosen: ON_DUTY, at: '-4:00', begins: '6:51' },
] as const)(
  'a day whose first position comes at 6:51 begins at $begins if he has chosen duty $chosen at $at',
  async ({ chosen, at, begins }) => {
    await signsIn()
    Object.assign(duty, { chosenDuty: chosen, chosenAt: clock(at) })
    followStops(fixOf('6:51 at 0'), true)
    expect(knownVisits().find(({ place }) => place === 'start')?.came).toBe(clock(begins))
  },
)

test.each([
  { isAtWork: true, hasLeft: true },
  { isAtWork: false, hasLeft: false },
])(
  'who drives 200 miles off, and works there: $isAtWork, has left the radius: $hasLeft',
  async ({ isAtWork, hasLeft }) => {
    await signsIn()
    Object.assign(build, buildOf({ waste: 1 }))
    onTestFinished(() => void Object.assign(build, buildOf()))
    jobList.joblistAll = dayOf([stop('Yard', 0)])
    followStops(fixOf('7:00 at 200'), isAtWork)
    expect(jobList.joblistAll[1].outsideNonCDL150Nautical === clock('7:00')).toBe(hasLeft)
  },
)
