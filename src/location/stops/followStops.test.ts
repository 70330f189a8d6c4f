import { expect, onTestFinished, test } from 'vitest'
import { openCarrier } from '../../../sim/carrier/carrier.ts'
import { driverPhone, signIn } from '../../../sim/carrier/driverPhone.ts'
import { steppedTime } from '../../../sim/time.ts'
import { dayDelta, setHomeTimeZone } from '../../core/time/clock.ts'
import { jobList, YARD } from '../../records/route/jobList.ts'
import { routeData } from '../../records/route/routeData.ts'
import { followStops } from './followStops.ts'
import { hearOf } from './routeDay.ts'
import { clock, DAY, dayOf, seen, stop } from './testing/road.ts'
import { yardNoticed } from './yard.ts'

test.each([
  { first: '7:00 at 0', notices: ['in yard', 'in yard', 'in yard'] },
  // The phone was off when he drove home yesterday.
  { first: '7:00 at 40, 25 m/s', notices: ['left yard', 'left yard', 'left yard'] },
])("after a night at yesterday's yard the day begins $first: $notices", async ({ first, notices }) => {
  steppedTime('2026-06-10T07:00')
  const carrier = openCarrier()
  await driverPhone(carrier)
  signIn(carrier.driver('Dale'))
  // The road's times are in UTC.
  setHomeTimeZone(0, true)
  Object.assign(routeData, { RouteID: 4710 })
  const yard = stop('Yard', 0, { JobID: 7, JobLocationBased: YARD })
  const arrived = { ...yard, ItemStart: clock('-2:00'), ItemArrive: clock('-1:00') }
  const yesterday = dayOf([arrived]).map((item) => ({ ...item, routeDay: dayDelta(DAY, -1) }))
  jobList.joblistAll = [...yesterday, ...dayOf([yard, stop('Mill', 90)])]
  hearOf(yesterday)

  const heard: string[] = []
  onTestFinished(yardNoticed.on((where) => heard.push(where)))
  const { lat, lon, speed, accuracy } = seen(first)
  for (const seconds of [0, 5, 10])
    followStops(
      { at: clock('7:00') + seconds * 1000, lat, lon, speedMetersPerSecond: speed, accuracyMeters: accuracy },
      true,
    )
  expect(heard).toEqual(notices)
})
