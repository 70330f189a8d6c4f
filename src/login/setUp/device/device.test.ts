/*
 * Runs pairing, trying and unpairing against a simulated day with a phone, a server, a truck and,
 * on request, an engine device. The tests fill `deviceStep.deviceID` or the list of near devices,
 * start a function of the pairing code and let simulated time pass. Then they compare the stored
 * settings, the pairing report and the state of the link. Pairing is started without awaiting it,
 * because it stays open until its dialog is answered.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../../sim/day.ts'
import { getCurrentEngineConnection } from '../../../config/facts/engineDevice.ts'
import { getFobFromAssetID } from '../../../config/lookups/assets.ts'
import { takeTruck } from '../../../config/lookups/routeVehicle.ts'
import { configText, storeSettings } from '../../../config/settings.ts'
import { MINUTE, SECOND } from '../../../core/text/units.ts'
import { listenForDevices } from '../../../link_wifi_ble/ble/presence.ts'
import { deviceOfDriver } from '../../../link_wifi_ble/devices/ownPairing.ts'
import { linkNow } from '../../../link_wifi_ble/keepLink.ts'
import { wiFiOnly } from '../../../link_wifi_ble/linkState.ts'
import { beginDevicesTurn, isInternetsTurn } from '../../../link_wifi_ble/wifiTurns.ts'
import { engineHeard } from '../../../records/engine/engineHeard.ts'
import { engineLink, IOSIX } from '../../../records/engine/engineLink.ts'
import { obdData } from '../../../records/engine/obdData.ts'
import { pairingReport } from '../../../records/engine/pairingReport.ts'
import { routeData } from '../../../records/route/routeData.ts'
import { deviceStep, leavePluginSetup } from './connection.ts'
import { lookAround, pairFromList, pairTyped, tryConnection, unpairTruckQS } from './pairing.ts'

/**
 * What pairing leaves in the settings, in the order of the expected rows below: name, serial,
 * address, family.
 */
const stored = () => [
  configText('MODEM_NAME'),
  configText('MODEM_SN'),
  // It is tried at once, and isn't there.
  configText('LAST_MODEM_ADDRESS'),
  getCurrentEngineConnection(),
]
/**
 * The title of the dialog that opened last, or undefined if none is open.
 */
const asked = ({ phone }: Awaited<ReturnType<typeof simulatedDay>>) => phone.dialogs.open.at(-1)?.title

/** In the list of devices in range. */
function lieAround(...serials: string[]): void {
  const heard = {
    make: IOSIX,
    id: '',
    heardAt: Date.now(),
    heardSince: 0,
    wasLinked: false,
    saved: false,
  } as const
  engineLink.devices = serials.map((serial) => ({ ...heard, serial }))
}

// Without separators, 12 characters remain of the first id: that gives family 4 and an address.
// The 8 characters of the second give family 3 and an empty address.
test.each([
  ['98:CD:AC:5E-01 18', ['IOSiX ELD: 98CDAC5E0118', '98CDAC5E0118', '98:CD:AC:5E:01:18', 4]],
  ['A1 B2 C3 D4', ['IOSiX ELD: A1B2C3D4', 'A1B2C3D4', '', 3]],
])('the typed id %s is the truck’s device from then on', async (typed, settings) => {
  const day = await simulatedDay()
  deviceStep.deviceID = typed
  void pairTyped()
  await day.time.settled()
  expect(stored()).toEqual(settings)
  expect(asked(day)).toBe('PAIRING PLUGIN')
  const serial = settings[1]
  // The typed field must hold the cleaned id too, since `pair` writes it back there.
  expect([deviceStep.deviceID, getFobFromAssetID(routeData.routeTractorID)]).toEqual([serial, serial])
  expect(pairingReport).toMatchObject({ fobIDAssign: serial, fobIDTruck: routeData.routeTractorID })
})

test('without an id nothing is stored', async () => {
  const day = await simulatedDay()
  const before = stored()
  // Neither a digit nor a capital is in it, so `typedId` yields an empty string and `pairTyped`
  // stops before it closes any link.
  deviceStep.deviceID = ' : '
  void pairTyped()
  await day.time.settled()
  expect(day.phone.dialogs.open.at(-1)?.message).toMatch(/^You must enter or search for a Plugin ID/)
  expect([stored(), pairingReport.fobIDAssign]).toEqual([before, ''])
})

// No device brings a message, a single one is paired without a question, and two bring a picker.
// Dismissing the picker pairs nothing, and the default '' then matches the untouched report.
test.each([
  { around: [], answer: 'Close', paired: undefined },
  { around: ['A1B2C3D4'], answer: 'Close', paired: 'A1B2C3D4' },
  { around: ['98CDAC5E0118', '98CDAC5E0124'], answer: '98CDAC5E0124', paired: '98CDAC5E0124' },
  { around: ['98CDAC5E0118', '98CDAC5E0124'], answer: 'dismisses', paired: undefined },
])('a search that hears $around pairs $paired', async ({ around, answer, paired = '' }) => {
  const day = await simulatedDay()
  lieAround(...around)
  day.driver.answers(answer)
  void pairFromList()
  await day.time.settled()
  expect(pairingReport.fobIDAssign).toBe(paired)
})

test('a device that the driver has paired in a yard full of trucks is the one that the app listens to', async () => {
  const day = await simulatedDay({ engineDevice: true })
  // Nobody at the carrier's has entered which truck it sits in.
  for (const asset of day.server.holdings.assets) asset.FI = ''
  day.truck.startEngine()
  lookAround()
  deviceStep.deviceID = day.device.serial
  day.driver.answers('Close')
  void pairTyped()
  day.cab.neighbourParks()
  // Enough for about 15 checks, which come every 2 seconds. One of them must have seen the
  // revolutions of the running engine.
  await day.time.passes(30 * SECOND)
  expect(deviceStep.attempt).toBe('connected')

  day.device.leavesRange()
  await day.time.passes(MINUTE)
  void listenForDevices()
  await day.time.passes(2 * MINUTE)
  // With the paired device out of range, its serial stays stored and no other device in the yard
  // may be heard in its place.
  expect([configText('MODEM_SN'), engineHeard()]).toEqual([day.device.serial, 'none'])
  day.device.comesInRange()
  void linkNow()
  await day.time.passes(MINUTE)
  expect([engineHeard(), obdData.lastVIN]).toEqual(['talks', day.truck.state.vin])
})

test('a device that is paired before the driver has a truck sits in the one that he takes next', async () => {
  const { time, driver } = await simulatedDay()
  // Pairing now has no truck to enter the device for, so the device must wait for the next one
  // taken.
  Object.assign(routeData, { routeTractorID: 0 })
  deviceStep.deviceID = '98CDAC5E0118'
  driver.answers('Close')
  void pairTyped()
  await time.settled()
  const takes = async (truck: number) => {
    takeTruck(truck)
    await time.settled()
    return deviceOfDriver()
  }
  // The calls run one after the other: truck 41 takes the waiting device, and truck 42 then finds
  // none left.
  expect([await takes(41), await takes(42)]).toEqual(['98CDAC5E0118', ''])
})

test('an attempt gives up after a minute, and the phone has its own networks back when the page closes', async () => {
  const { time } = await simulatedDay()
  await storeSettings({ USE_WIFI_DIRECT: 1 })
  deviceStep.deviceID = 'A1B2C3D4'
  void tryConnection()
  // An attempt fails at its 31st check, after 31 × 2 = 62 seconds. At 61 seconds it must still
  // run.
  await time.passes(61 * SECOND)
  expect([deviceStep.attempt, wiFiOnly()]).toEqual(['running', true])
  await time.passes(SECOND)
  expect(deviceStep.attempt).toBe('failed')
  leavePluginSetup()
  // The failure alone doesn't release the Wi-Fi. `leavePluginSetup` does, and it also sets the
  // attempt back to 'none'.
  expect([deviceStep.attempt, wiFiOnly()]).toEqual(['none', false])
})

test('the internet has no turn while the device is tried, and has it again afterwards', async () => {
  const { time } = await simulatedDay()
  await storeSettings({ ENABLE_ENGINE_CONNECTION: 3, USE_WIFI_DIRECT: 0 })
  beginDevicesTurn()
  await time.passes(30 * SECOND)
  deviceStep.deviceID = 'A1B2C3D4'
  void tryConnection()
  // Shorter than the 62 seconds of an attempt, so the device is still being tried here.
  await time.passes(50 * SECOND)
  expect(isInternetsTurn()).toBe(false)
  leavePluginSetup()
  await time.passes(MINUTE)
  expect(isInternetsTurn()).toBe(true)
})

test.each([
  ['No', true, ''],
  ['Yes', false, '-1'],
])('asked whether to unpair, the driver says %s', async (answer, isLinked, reported) => {
  const day = await simulatedDay({ engineDevice: true })
  await day.time.passes(MINUTE)
  expect(engineHeard()).toBe('talks')
  // Emptied so that the report shows what the answer does: it stays empty after No and becomes
  // '-1' after Yes.
  pairingReport.fobIDAssign = ''
  day.driver.answers(answer)
  await unpairTruckQS()
  expect([engineHeard() === 'talks', pairingReport.fobIDAssign]).toEqual([isLinked, reported])
})
