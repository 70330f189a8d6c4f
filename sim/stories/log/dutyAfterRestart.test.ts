// A restart, or a phone that is full for a moment, changes nothing about what the driver does.
import { expect, test } from 'vitest'
import { HOUR, MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { setHomeTimeZone, todayMidnight } from '../../../src/core/time/clock.ts'
import { isDutyRow } from '../../../src/elog/rows/dayRows.ts'
import { textOf } from '../../../src/elog/testing/testLog.ts'
import { timezoneList } from '../../../src/records/app/timezoneList.ts'
import { DRIVING, OFF_DUTY, ON_DUTY, SLEEPER } from '../../../src/records/log/elogRow.ts'
import { openCarrier } from '../../carrier/carrier.ts'
import { cabOf, endRun, newHandset, startApp } from '../../restart/startApp.ts'
import { steppedTime } from '../../time.ts'

const [, , CENTRAL] = timezoneList

/**
 * Opens a carrier, a phone and a truck at the given time and signs the driver in. The tests must
 * reach the app through `day.app` each time, because `restart` puts another one there.
 */
async function dale(from: string, settings = {}) {
  setHomeTimeZone(-6, false)
  const time = steppedTime(from)
  const [carrier, handset] = [openCarrier(), newHandset()]
  // The settings must be at the carrier before the app starts and asks for them.
  Object.assign(carrier.holdings.settings, settings)
  // Every start gets the same handset and carrier, so a new app finds what the former one stored.
  const start = () => startApp(handset, carrier, { engineDevice: true })
  const day = {
    time,
    carrier,
    truck: cabOf(carrier).truck,
    app: await start(),
    async restart() {
      // The old app must end first, or two would work on one phone. Some tests have ended it
      // already when they come here.
      day.app.life.ends()
      day.app = await start()
      await time.passes(MINUTE)
    },
    async log() {
      // The day is that of the call: after midnight the text tells of the new day only.
      const today = todayMidnight()
      return textOf((await day.app.readDay(today)).filter(isDutyRow), today)
    },
  }
  await time.passes(20 * SECOND)
  // Not awaited, because the login goes on only once the zone is chosen, a second later.
  void day.app.signIn(carrier.driver('Dale'))
  await time.passes(SECOND)
  day.app.choosesZone(CENTRAL)
  await time.passes(2 * MINUTE)
  return day
}

// The app is dead from 23:57:30 to 0:03:10, so it sees nothing of midnight itself.
test('an app that starts again after midnight in a moving truck goes on with the drive, and asks nothing', async () => {
  const day = await dale('2026-06-10T23:30:10')
  void day.app.setCurrentDuty(ON_DUTY)
  await day.time.passes(MINUTE)
  day.truck.drive()
  await day.time.reaches('2026-06-10T23:57:30')
  day.app.life.ends()
  await day.time.reaches('2026-06-11T00:03:10')
  await day.restart()
  await day.time.passes(20 * MINUTE)
  expect(day.app.duty.currentDuty).toBe(DRIVING)
  await day.restart()
  day.truck.brake()
  await day.time.passes(MINUTE)
  expect(day.app.prompt.shown).toBeUndefined()
  // About 22 minutes follow the start at 0:03:10, so the day ends near 0:25. A single drive from 0
  // means that the time without an app left no gap and no other duty.
  expect(await day.log()).toMatch(/^drive 0-0:2\d$/)
})

// The exemption is set in the app's memory, and a duty row is written after it. The restart loses
// the memory, so the new app has to get the exemption back from what was stored.
test('the carrier’s exemption goes on over a restart, and the next duty row tells it', async () => {
  const day = await dale('2026-06-10T07:00:10')
  await day.app.hands()
  const { specialExemption } = await import('../../../src/records/log/specialExemption.ts')
  Object.assign(specialExemption, { specialExemptionDesc: 'Flood relief', specialExemptionButton: 'Relief' })
  void day.app.setCurrentDuty(OFF_DUTY)
  await day.time.passes(MINUTE)
  void day.app.become({ move: 2, origin: 2 })
  await day.time.passes(6 * MINUTE)
  await day.restart()
  // Imported only after the restart, when the new app is in place.
  const { isSpecialExemptionEnabled } = await import('../../../src/elog/specialExemption.ts')
  expect([day.app.duty.moveType, isSpecialExemptionEnabled()]).toEqual([2, true])
})

test('a phone that is full while the driver begins and ends his work tells his working day all the same', async () => {
  const day = await dale('2026-06-10T07:00:10')
  const clocked = () =>
    day.app.db.read<{ clockin: number; clockout: number }>('SELECT clockin, clockout FROM clockdaylog')
  // The writes are refused from just before the duty changes, so the clock-in itself meets the
  // full phone.
  day.app.life.refusesWrites(20)
  void day.app.setCurrentDuty(ON_DUTY)
  // No time passes between the change and this line, so it is the moment that the row has to tell,
  // even if it could be written only later.
  const begun = Date.now()
  await day.time.passes(2 * HOUR)
  day.app.life.refusesWrites(20)
  void day.app.setCurrentDuty(OFF_DUTY)
  const ended = Date.now()
  await day.time.passes(5 * MINUTE)
  const [row] = await clocked()
  expect(Math.abs(row.clockin - begun)).toBeLessThan(2 * SECOND)
  expect(Math.abs(row.clockout - ended)).toBeLessThan(2 * SECOND)
})

// If an end reading was entered, the next day starts with it, here 412350. With a start reading
// alone, that one is carried over, here 412100.
test.each([
  { entered: { startOdometerAOBRD: 412_100, endOdometerAOBRD: 412_350 }, morning: 412_350 },
  { entered: { startOdometerAOBRD: 412_100 }, morning: 412_100 },
])(
  'an app that is killed in the night begins the day with the odometer entered last ($morning)',
  async (his) => {
    const day = await dale('2026-06-10T22:30:10', { AllowDriveUpdate: 1 })
    const { saveRouteDetails } = await import('../../../src/papers/saveRouteDetails.ts')
    // The carrier stays down for good, also after the restart. So the reading in the morning can
    // come only from the phone.
    day.carrier.suffer({ kind: 'down', times: Infinity })
    Object.assign(day.app.routeData, his.entered)
    void saveRouteDetails()
    await day.time.passes(MINUTE)
    endRun(day.app)
    await day.time.reaches('2026-06-11T06:00')
    await day.restart()
    await day.time.passes(3 * MINUTE)
    expect(day.app.routeData.startOdometerAOBRD).toBe(his.morning)
  },
)

test('who sits beside the driver when his app is killed gets none of his driving', async () => {
  const day = await dale('2026-06-10T07:00:10')
  // The truck drives for ten minutes on either side of a restart, and the driver's log may show
  // none of it. It brakes at the end, so that the next part begins with a truck at rest.
  const colleagueDrives = async () => {
    day.truck.drive()
    await day.time.passes(10 * MINUTE)
    await day.restart()
    await day.time.passes(10 * MINUTE)
    expect(await day.log()).not.toContain('drive')
    day.truck.brake()
    await day.time.passes(MINUTE)
  }
  void day.app.setCurrentDuty(ON_DUTY)
  await day.time.passes(MINUTE)
  void day.app.become({ seat: 'beside' })
  await day.time.passes(2 * MINUTE)
  await colleagueDrives()
  // A team's night in the berth.
  void day.app.setCurrentDuty(SLEEPER)
  await day.time.passes(MINUTE)
  endRun(day.app)
  // More than ten hours in the berth. The seat isn't chosen again afterwards, and the second drive
  // shows that it was kept all the same.
  await day.time.reaches('2026-06-10T18:00')
  await day.restart()
  void day.app.setCurrentDuty(ON_DUTY)
  await colleagueDrives()

  void day.app.setCurrentDuty(OFF_DUTY)
  await day.time.passes(MINUTE)
  endRun(day.app)
  // Eight hours off duty are a night at home, in Canada.
  await day.time.reaches('2026-06-11T02:30')
  await day.restart()
  // He went off duty at about 18:23, so 2:30 is just over eight hours later. After such a rest he
  // no longer counts as the one beside the driver.
  expect(day.app.routeData.coDriverNotDriving).toBe(false)
})
