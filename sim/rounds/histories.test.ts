import { expect, test } from 'vitest'
import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { todayMidnight } from '../../src/core/time/clock.ts'
import { timezoneList } from '../../src/records/app/timezoneList.ts'
import { ON_DUTY } from '../../src/records/log/elogRow.ts'
import { startApp } from '../restart/startApp.ts'
import { beginWeek, drivesTo, passes, type Week } from './driver.ts'
import { HOME, placesOf } from './office.ts'

const [, , CENTRAL] = timezoneList

async function signsOutAndIn(week: Week): Promise<void> {
  const { logOut } = await import('../../src/login/signOut/logOut.ts')
  void logOut({ kind: 1 })
  await passes(week, 40 * SECOND)
  week.app = await startApp(week.handset, week.carrier)
  week.app.phone.network.switchTo('4g')
  await passes(week, 20 * SECOND)
  void week.app.signIn(week.driver)
  await passes(week, 5 * SECOND)
  week.app.choosesZone(CENTRAL)
  await passes(week, 2 * MINUTE)
}

test('what he said of a stop that is listed elsewhere stays when he signs out and in again', async () => {
  const week = await beginWeek(3)
  const wrong = placesOf(week.edition).find(({ JobName }) => JobName.includes('elsewhere'))!
  week.carrier.plans(week.driver, todayMidnight(), [{ place: wrong, due: '10:00' }], Date.now())
  const timesAtCarrier = () => {
    const stops = week.carrier.holdings.routes[week.driver.id]
    const { ItemArrive, ItemDepart } = stops.findLast(({ JobID }) => JobID === wrong.JobID)!
    return [ItemArrive, ItemDepart].map((time) => time.slice(11, 16))
  }
  await week.app.setCurrentDuty(ON_DUTY)
  await drivesTo(week, wrong.door)
  const { getTodayList, reportsOf } = await import('./hands.ts')
  const stop = getTodayList()!.weekDayItems.find(({ JobID }) => JobID === wrong.JobID)!
  void reportsOf(stop)[0].act()
  await passes(week, 12 * MINUTE)
  const [arrival] = timesAtCarrier()
  expect(arrival).not.toBe('')

  await signsOutAndIn(week)
  await passes(week, 12 * MINUTE)
  expect(timesAtCarrier()).toEqual([arrival, ''])
  await drivesTo(week, HOME)
  await passes(week, 6 * MINUTE)
  expect(timesAtCarrier()).toEqual([arrival, expect.stringMatching(/^0/)])
})
