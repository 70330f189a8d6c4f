// The phone ends the app while its driver waits at an oil well, or rests on duty.
import { expect, onTestFinished, test, vi } from 'vitest'
import { build, buildOf } from '../../src/core/build.ts'
import { DEFAULTS } from '../../src/core/buildSettings.ts'
import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayDelta, setHomeTimeZone, todayMidnight } from '../../src/core/time/clock.ts'
import { isDutyRow } from '../../src/elog/rows/dayRows.ts'
import { timezoneList } from '../../src/records/app/timezoneList.ts'
import { OFF_DUTY, ON_DUTY } from '../../src/records/log/elogRow.ts'
import { openCarrier } from '../carrier/carrier.ts'
import { newHandset, startApp } from '../restart/startApp.ts'
import { steppedTime } from '../time.ts'

const WAITS = { waitTime: true }
const RESTS = { restBreakOnDuty: true }

// `taps` are the duties the driver chooses, in order, from `clock` on. `notes` are what the log
// must tell from then on, with equal neighbours counted once.
test.each([
  { does: 'waits at the well', taps: [[OFF_DUTY, WAITS]], clock: '06:41', notes: ['Waiting Time'] },
  { does: 'waits over midnight', taps: [[OFF_DUTY, WAITS]], clock: '23:50', notes: ['Waiting Time'] },
  { does: 'rests on duty', taps: [[ON_DUTY, RESTS]], clock: '10:00', notes: ['Fuel Hauler'] },
  {
    does: 'has said twice that he waits',
    taps: [
      [OFF_DUTY, WAITS],
      [OFF_DUTY, WAITS],
    ],
    clock: '06:41',
    notes: ['Waiting Time'],
  },
  {
    does: 'has ended his wait',
    taps: [
      [OFF_DUTY, WAITS],
      [OFF_DUTY, {}],
    ],
    clock: '06:41',
    notes: ['Waiting Time', ''],
  },
] as const)('who $does goes on with that after a restart', async ({ taps, clock, notes }) => {
  const edition = { ogm: 1 as const }
  // The edition is set in the global settings and in the `build` that this file imports. Both are
  // put back after the test.
  vi.stubGlobal('BUILD_SETTINGS', { ...DEFAULTS, edition: { ...DEFAULTS.edition, ...edition } })
  Object.assign(build, buildOf(edition))
  onTestFinished(() => {
    vi.unstubAllGlobals()
    Object.assign(build, buildOf())
  })
  setHomeTimeZone(-6, false)
  const time = steppedTime(`2026-06-10T${clock}`)
  // Leaves room to sign in and go on duty before the first tap: for 06:41 the app starts at 06:01.
  time.sleeps(-40 * MINUTE)
  const carrier = openCarrier()
  const handset = newHandset()
  let app = await startApp(handset, carrier)
  app.phone.network.switchTo('4g')
  await time.passes(MINUTE)
  // Not awaited here, because the zone is chosen only below, while the sign-in is under way.
  void app.signIn(carrier.driver('Dale'))
  await time.passes(5 * SECOND)
  app.choosesZone(timezoneList[2])
  await time.passes(2 * MINUTE)
  await app.setCurrentDuty(ON_DUTY)
  await time.reaches(`2026-06-10T${clock}`)
  const began = Date.now()
  for (const [duty, choice] of taps) {
    await app.setCurrentDuty(duty, choice)
    await time.passes(5 * MINUTE)
  }
  app.life.ends()
  time.sleeps(20 * MINUTE)
  // The same handset and carrier are used again, so the new run finds what the first one left
  // there.
  app = await startApp(handset, carrier)
  await time.passes(5 * MINUTE)
  // A wait that began at 23:50 is read after midnight, so the rows must reach from the day it
  // began to today.
  const rows = await app.readDay(dayDelta(began, 0), { lastDay: todayMidnight() })
  // Drops the duty that ended with the first tap, and keeps a row that began earlier but goes on
  // beyond it.
  const since = rows.filter((row) => isDutyRow(row) && row.endtime > began)
  const told = since.map(({ reason }) => reason.match(/Waiting Time|Fuel Hauler/)?.[0] ?? '')
  // A wait may fill several rows, for example when it was tapped twice. `Waiting Time`, `Waiting
  // Time` and an empty note become `Waiting Time` and an empty one.
  expect(told.filter((note, place) => note !== told[place - 1])).toEqual(notes)
  expect(app.duty).toMatchObject({ currentDuty: taps.at(-1)![0] })
})
