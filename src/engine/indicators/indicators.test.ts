/*
 * Runs the indicators and the prompts about the engine link against a simulated day. Some tests
 * bring a fault about by unplugging the device, one writes it straight into the shared records,
 * and the time that passes decides what shows. The prompt tests answer as the driver would and
 * then look at the event log or the pairing.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { getAssetIDFromName, getFobFromAssetID } from '../../config/lookups/assets.ts'
import { storeSettings } from '../../config/settings.ts'
import { modalButton, prompt } from '../../core/screen/prompts/prompt.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { malfunctions } from '../../records/engine/malfunctions.ts'
import { pairingReport } from '../../records/engine/pairingReport.ts'
import { OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'
import { countErrors, indicatorsOn } from './indicators.ts'
import { unpairTruck } from './linkPrompts.ts'

const names = () => indicatorsOn(Date.now()).map(({ name }) => name)

test('an unplugged device shows after ten minutes of work, and no longer once it is back', async () => {
  const { driver, device, time } = await simulatedDay({ engineDevice: true })
  await driver.goes(ON_DUTY)
  await time.passes(2 * MINUTE)
  device.unplug()
  // Eleven minutes have passed since the sign-on here, but only nine since the unplugging, and the
  // silence is what counts.
  await time.passes(9 * MINUTE)
  expect(names()).toEqual([])
  await time.passes(2 * MINUTE)
  expect(names()).toEqual(['noEngineConnection'])
  // Off duty hides the indicator at once, though the device is still unplugged.
  await driver.goes(OFF_DUTY)
  expect(names()).toEqual([])

  await driver.goes(ON_DUTY)
  device.plugIn()
  await time.passes(2 * MINUTE)
  expect(names()).toEqual([])
})

test('without an engine link only what doesn’t concern it shows, and only malfunctions count', async () => {
  await simulatedDay()
  // Four sync errors exceed the limit of three, and the program failure is set, yet both need a
  // link to show. The truck check needs none.
  Object.assign(malfunctions, {
    synchronizeError: 4,
    pluginProgramFail: true,
    multipleTruckAssignedCheck: 2,
    multipleTruckAssignedCheckID: routeData.routeTractorID,
    unableToRecordData: Date.now() - 2 * MINUTE,
  })
  expect(names()).toEqual(['multipleTruckAssigned'])
  // The recording fault is exactly two minutes old, which isn't enough yet; one millisecond later
  // it counts. The truck notice shows both times but is no error.
  expect([countErrors(Date.now()), countErrors(Date.now() + 1)]).toEqual([0, 1])
})

test('a Canadian’s silent engine is one malfunction an hour', async () => {
  const { driver, device, server, time } = await simulatedDay({ engineDevice: true })
  await driver.goes(ON_DUTY)
  await time.passes(2 * MINUTE)
  server.goesAway()
  await storeSettings({ HOME_COUNTRY: 1, CANADA_FREQ_PLUGIN_SYNC_TEST: MINUTE })
  device.unplug()
  // The app has ended the link itself, for an inspection.
  engineLink.isDeviceWifiBarred = true
  // While the link is barred, ten minutes of silence must leave no malfunction in the log.
  await time.passes(10 * MINUTE)
  expect(await db.read("SELECT 1 FROM eventlog WHERE eventcode = 'E'")).toEqual([])
  engineLink.isDeviceWifiBarred = false
  await time.passes(10 * MINUTE)
  // The sync test is set to run each minute, so ten minutes give it many chances, but only one
  // malfunction may be written.
  expect(await db.read("SELECT 1 FROM eventlog WHERE eventcode = 'E'")).toHaveLength(1)
  expect(await db.read('SELECT 1 FROM seqevent WHERE eventtype = 7')).toHaveLength(1)
})

test.each([false, true])(
  'who begins without an engine link owns up to it (device: %s)',
  async (engineDevice) => {
    const { server, time } = await simulatedDay({ engineDevice, settings: { CheckForEngineLink: 1 } })
    server.goesAway()
    await time.passes(20 * SECOND)
    expect(prompt.shown?.modalTitle).toBe(engineDevice ? undefined : 'NO ENGINE LINK')
    // Pressed in both cases; with a device no prompt is up, and no note may follow.
    modalButton(1)
    await time.passes(SECOND)
    const notes = await db.read(
      "SELECT 1 FROM eventlog WHERE msg LIKE 'Driver confirmed there is currently no link%'",
    )
    expect(notes).toHaveLength(engineDevice ? 0 : 1)
  },
)

test.each([
  { answer: 'Yes', fobIDAssign: '-1' },
  { answer: 'No', fobIDAssign: '' },
])('unpair the truck? $answer', async ({ answer, fobIDAssign }) => {
  const { driver } = await simulatedDay()
  Object.assign(routeData, { routeTractorID: getAssetIDFromName('Truck 118') })
  // Not awaited yet: `unpairTruck` waits for the answer, which is given only on the next line, so
  // awaiting it here would hang.
  const asked = unpairTruck()
  driver.answers(answer)
  await asked
  expect(pairingReport.fobIDAssign).toBe(fobIDAssign)
  // Only a yes takes the device's ID from the truck; after a no the lookup must still find it.
  expect(Boolean(getFobFromAssetID(routeData.routeTractorID))).toBe(answer === 'No')
})
