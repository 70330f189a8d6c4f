/*
 * Checks what opening and leaving the log page does besides showing the log: to the personal
 * conveyance and the co-driver flag, to the event log when no position is known, and to the page
 * stack once the truck moves. Part of that work goes on after the calls return, so the tests let
 * simulated time run before they look.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { setConfigSettingsStr } from '../../config/settings.ts'
import { topPage } from '../../core/screen/pages/pageStack.ts'
import { SECOND } from '../../core/text/units.ts'
import { malfunctions } from '../../records/engine/malfunctions.ts'
import { duty, IN_PERSONAL_CONVEYANCE } from '../../records/log/duty.ts'
import { setLastPosition } from '../../records/route/lastPosition.ts'
import { routeData } from '../../records/route/routeData.ts'
import { goToElogEditPage } from '../logPage.ts'
import { openLogPage } from './openLogPage.ts'

test('a look at the log ends no personal conveyance, and makes a driver of whom nobody could ask', async () => {
  const { time } = await simulatedDay()
  void setConfigSettingsStr('HIDE_NON_CDL_MODE', 1)
  for (const isCoDriver of [false, true]) {
    duty.moveType = IN_PERSONAL_CONVEYANCE
    Object.assign(routeData, { coDriverNotDriving: isCoDriver })
    await goToElogEditPage()
    openLogPage({}).close()
    await time.passes(SECOND)
    expect(routeData.coDriverNotDriving).toBe(false)
    // The flag is cleared in both rounds, but the conveyance ends only in the round that began
    // with a co-driver.
    expect(duty.moveType === IN_PERSONAL_CONVEYANCE).toBe(!isCoDriver)
  }
})

test('a log that is opened without any position has that noted, once', async () => {
  const { time } = await simulatedDay()
  malfunctions.startReportingEldEvents = true
  // Zero for both coordinates counts as no position.
  setLastPosition({ lat: 0, lon: 0 })
  // The second look must not add another row, as exactly one is expected below.
  for (let look = 0; look < 2; look++) {
    openLogPage({}).close()
    await time.passes(SECOND)
  }
  const found = await db.read<{ msg: string }>("SELECT msg FROM eventlog WHERE eventcode = 'L'")
  expect(found).toEqual([{ msg: 'System is not able to determine positioning' }])
})

test('who sets off with the log open gets back to his hours', async () => {
  const { time } = await simulatedDay()
  await goToElogEditPage()
  const { leave, close } = openLogPage({})
  setLastPosition({ at: Date.now(), speed: 20, speedAt: Date.now() })
  // Not awaited; time.settled lets the work that this starts run to its end.
  void leave()
  await time.settled()
  expect(topPage()).toBe('home')
  close()
})
