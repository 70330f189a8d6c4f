/*
 * Checks that a driver who has crossed the border keeps his rules there while the carrier goes on
 * naming the country from before. Each test lets a simulated carrier reply, stores the crossing as
 * the driver's own choice, then loads further replies and compares country, cycle and restart
 * cycle.
 */
import { beforeEach, expect, test } from 'vitest'
import { openCarrier } from '../../../sim/carrier/carrier.ts'
import { driverPhone, signIn } from '../../../sim/carrier/driverPhone.ts'
import { getConfigID, storeSettings } from '../../config/settings.ts'
import { loadSettings } from '../../config/store/loadSettings.ts'
import { resetRecords } from '../../core/record.ts'
import { cancelAll } from '../../core/time/timers.ts'
import { appState } from '../../records/app/appState.ts'
import { loadMobileSettings } from '../mobileSettings.ts'
import type { Reply } from '../request.ts'

const carrier = openCarrier()
const IN_THE_US = { CompanySetRules: 'true', Country: 0, Cycle: 2, RestartCycle: 2 }

/**
 * The reply has to be in place before the load, and the settings are read only after it has been
 * applied.
 */
async function says(Rules: Reply): Promise<unknown[]> {
  carrier.holdings.settings = { Rules }
  await loadMobileSettings()
  return [getConfigID('RULE_COUNTRY'), getConfigID('CYCLE'), getConfigID('RESTART_CYCLE')]
}

beforeEach(async () => {
  await driverPhone(carrier)
  signIn(carrier.driver('Dale'))
  appState.memorySnapShotLoaded = true
})

// A chosen cycle of 0 means no choice, so `||` in `rulesBehindBorder` falls through to the usual
// cycle, here 3.
test.each([
  { chosen: 6, restart: 4, cycle: 6 },
  { chosen: 0, restart: 3, cycle: 3 },
])('an exemption taken back behind the border leaves the cycle $cycle of that country', async (canada) => {
  await says(IN_THE_US)
  await storeSettings({
    RULE_COUNTRY: 1,
    CANADA_CYCLE_SELECTION: canada.chosen,
    CANADA_RESTART_CYCLE_SELECTION: canada.restart,
  })
  expect(await says({ ...IN_THE_US, Cycle: 0 })).toEqual([1, 0, 2])
  // A reply without a cycle doesn't end the exemption; only the next one, with cycle 2, does.
  expect(await says({ ...IN_THE_US, Cycle: undefined })).toEqual([1, 0, 2])
  expect(await says(IN_THE_US)).toEqual([1, canada.cycle, canada.restart])
})

test("a crossing outlasts the request that tells the driver's own rules", async () => {
  const own = { ...IN_THE_US, CompanySetRules: 'false' }
  await says(own)
  await storeSettings({ RULE_COUNTRY: 1, CYCLE: 3, RESTART_CYCLE: 3 })
  expect(await says(own)).toEqual([1, 3, 3])
  expect(await says(own)).toEqual([1, 3, 3])
})

test('a crossing outlasts a reply that names no country', async () => {
  await says(IN_THE_US)
  await storeSettings({ RULE_COUNTRY: 1, CYCLE: 3, RESTART_CYCLE: 3 })
  expect(await says({ ...IN_THE_US, Country: undefined })).toEqual([1, 3, 3])
  expect(await says(IN_THE_US)).toEqual([1, 3, 3])
})

test('a crossing outlasts a start without a snapshot', async () => {
  await says(IN_THE_US)
  await storeSettings({ RULE_COUNTRY: 1, CYCLE: 3, RESTART_CYCLE: 3 })
  cancelAll()
  // The sign-in and the snapshot flag from `beforeEach` are repeated below, since the records
  // start anew here.
  resetRecords()
  await loadSettings()
  signIn(carrier.driver('Dale'))
  appState.memorySnapShotLoaded = true
  expect(await says(IN_THE_US)).toEqual([1, 3, 3])
})
