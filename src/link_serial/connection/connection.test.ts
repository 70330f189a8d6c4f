/*
 * Runs the Bluetooth serial link against a simulated phone, truck, server and clock, and checks
 * which adapter is tried, when, and when the link must end. Tests about the choice of an adapter
 * begin with `dayWith`, whose adapters are all out of range; the others begin with `linkedDay`,
 * mostly with an OBD-II device. Waiting is done by `time.passes`, so the periods in the tests are
 * measured against the timers of connect.ts and pump.ts. Calls that end only after such a wait are
 * started without `await`.
 */
import { expect, test, vi } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { linkedDay } from '../../../sim/linkedDay.ts'
import { scriptedFarEnd } from '../../../sim/phone/line.ts'
import type { Make } from '../../../sim/truck/devices/engineDevice.ts'
import { learn } from '../../../sim/truck/equip.ts'
import { configText, setConfigSettingsStr, storeSettings } from '../../config/settings.ts'
import { toHexVals } from '../../core/bytes/bytes.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { closeLinks, linkNow } from '../../link_wifi_ble/keepLink.ts'
import { refused } from '../../platform/tried.ts'
import { engineHeard, hearing } from '../../records/engine/engineHeard.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { serialLink } from '../../records/engine/serialLink.ts'
import { ON_DUTY } from '../../records/log/elogRow.ts'
import { loadMobileSettings } from '../../server/mobileSettings.ts'
import { queueFramedCommand, sendRunCommand } from './commandQueue.ts'
import { borrowClient } from './connect.ts'
import { connectAdapter } from './link.ts'
import { framedPacket } from './packet.ts'
import { serial } from './serialState.ts'

/** A phone that is paired with adapters by these names. `heard`: what each was told. `asked`: the connections, in order. */
async function dayWith(...names: string[]) {
  const day = await simulatedDay({ settings: { PendingEngineConnection: 1 } })
  day.phone.dialogs.answer('Ok')
  const radio = day.phone.bluetoothSerial
  const asked: string[] = []
  const { connect } = radio
  // Notes the address before the phone answers, so that `asked` holds the failed attempts too.
  radio.connect = (address, lost) => {
    asked.push(address)
    return connect(address, lost)
  }
  const heard: Record<string, string[]> = {}
  for (const name of names) {
    const end = scriptedFarEnd()
    heard[name] = end.heard
    // The name begins as `isCandidate` wants it, while the address is the bare name: tests can
    // compare `asked` and `MODEM_ADDRESS` with 'A'.
    radio.devices.push({
      name: `OBDLink ${name}`,
      address: name,
      paired: true,
      isAway: true,
      farEnd: end.farEnd,
    })
  }
  const comesNear = (name: string) => (radio.devices.find(({ address }) => address === name)!.isAway = false)
  return { ...day, radio, asked, heard, comesNear }
}

test('a browser offers its adapters when the driver asks for them, and never by itself', async () => {
  // With nothing paired, `connectAdapter` gets an empty list and comes to the branch where only a
  // tap, or a phone without a chooser, leads to `discover`.
  const { phone, radio } = await dayWith()
  phone.bluetoothLe.choose = async () => undefined
  const offers = vi.spyOn(radio, 'discover')
  await connectAdapter()
  expect(offers).not.toHaveBeenCalled()
  await connectAdapter({ byTap: true })
  expect(offers).toHaveBeenCalledOnce()
})

test("the driver chooses among the adapters that may be the truck's, or the sheet closes by itself", async () => {
  const { radio, phone, time, comesNear } = await dayWith('A', 'B')
  // A paired copy of A under a name that `isCandidate` refuses: it must not appear on the sheet.
  radio.devices.push({ ...radio.devices[0], name: 'Headset', address: 'H' })
  comesNear('B')
  // Not awaited yet: it stays pending until the sheet is answered or its 10 s are over.
  const check = connectAdapter()
  await time.passes(SECOND)
  expect(phone.dialogs.open.at(-1)?.choices).toEqual(['OBDLink A - A', 'OBDLink B - B'])
  // With the second before, 11 s have passed, so the timer has closed the sheet. That counts as no
  // choice, and nothing is remembered.
  await time.passes(10 * SECOND)
  await check
  expect(configText('MODEM_ADDRESS')).toBe('')

  phone.dialogs.answer('OBDLink B - B')
  await connectAdapter()
  await time.passes(SECOND)
  expect(configText('MODEM_ADDRESS')).toBe('B')
  expect(serial.openFor).not.toBe(0)
})

// The remembered A is tried first. Then comes the whole list, beginning after A: for B, A, C the
// index of A is 1, so the round starts at 2 and goes C, B, A.
test.each([
  { paired: ['A', 'B', 'C'], tried: ['A', 'B', 'C', 'A'] },
  { paired: ['B', 'A', 'C'], tried: ['A', 'C', 'B', 'A'] },
])('A is out of range, and $paired are paired', async ({ paired, tried }) => {
  const { time, asked, comesNear } = await dayWith(...paired)
  await storeSettings({ MODEM_ADDRESS: 'A' })
  await linkNow()
  // Short of the 5 s retry, so that just one round is counted.
  await time.passes(4 * SECOND)
  expect(asked).toEqual(tried)

  // Failed attempts leave A remembered. C takes its place only when its connection succeeds.
  comesNear('C')
  await linkNow()
  await time.passes(SECOND)
  expect(configText('MODEM_ADDRESS')).toBe('C')
})

test('a silent adapter is left a minute, and then connected anew once a minute', async () => {
  const { time, asked, comesNear } = await dayWith('A')
  // No device has spoken for long, which must not count as this adapter's silence.
  await time.passes(5 * MINUTE)
  comesNear('A')
  // Emptied in place, because the wrapper in `dayWith` goes on pushing into this same array.
  asked.length = 0
  await linkNow()
  // Less than the 20 s that `write` waits at least before it reports silence.
  await time.passes(15 * SECOND)
  expect(asked).toHaveLength(1)
  await time.passes(5 * MINUTE)
  // The 5 s retry alone could make 60 attempts in these five minutes, so fewer than 20 shows that
  // a silent link isn't reopened at that pace.
  expect(asked.length).toBeGreaterThan(3)
  expect(asked.length).toBeLessThan(20)
})

test('the link that was opened is closed, whatever device is chosen by then', async () => {
  const { time, device } = await linkedDay({ engineDevice: 'OBD-II' })
  expect(device.isHeard()).toBe(true)
  // Changed before the link is closed: `stop` has to go by `serial.openFor`, not by the setting.
  await setConfigSettingsStr('ENABLE_ENGINE_CONNECTION', 4)
  closeLinks()
  await time.passes(SECOND)
  expect(device.isHeard()).toBe(false)
  await time.passes(MINUTE)
  expect(device.isHeard()).toBe(false)
})

test('a link to an adapter ends by itself once another kind of device is chosen', async () => {
  const { time, device } = await linkedDay({ engineDevice: 'OBD-II' })
  await setConfigSettingsStr('ENABLE_ENGINE_CONNECTION', 4)
  // Nobody closes the link here. `keepUp` looks every 5 s, finds no serial family for the new
  // setting and stops.
  await time.passes(6 * SECOND)
  expect(device.isHeard()).toBe(false)
})

test('a driver who leaves Bluetooth off is told once, and linked when it is on', async () => {
  const { time, phone, cab } = await linkedDay({ engineDevice: 'OBD-II' })
  const radio = phone.bluetoothSerial
  cab.device.dropsLink()
  // The refusal brings up the message once. The retries that follow only look whether Bluetooth is
  // on and write to the log.
  Object.assign(radio, { on: false, enable: async () => refused('refused') })
  await connectAdapter()
  await time.passes(5 * MINUTE)
  expect(phone.dialogs.open.map(({ message }) => message)).toEqual([
    'Bluetooth must be enabled to use the engine connection',
  ])
  radio.on = true
  await time.passes(MINUTE)
  expect(cab.device.isHeard()).toBe(true)
})

test("an accessory has the phone's serial client for itself until it gives it back", async () => {
  const { time, device } = await linkedDay({ engineDevice: 'OBD-II' })
  const giveBack = await borrowClient()
  // While the client is lent, `isTaken` is true, so neither this call nor a retry may open the
  // link.
  await linkNow()
  await time.passes(2 * MINUTE)
  expect(device.isHeard()).toBe(false)
  giveBack()
  // One second is enough, as giving back calls `start` at once instead of waiting for a retry.
  await time.passes(SECOND)
  expect(device.isHeard()).toBe(true)
})

test("packets are framed, don't pile up, and no log shows the password", async () => {
  // The sum is 125 + 80 + 1 + 16 = 222, or 00 DE. The next packet adds up to 402: its high byte is
  // 1, and the low one keeps 402 - 256 = 146, or 92.
  expect(toHexVals(framedPacket('P', [16]))).toBe('7D 50 01 10 00 DE')
  expect(toHexVals(framedPacket('T', [24, 61, 0, 12, 34, 56]))).toBe('7D 54 06 18 3D 00 0C 22 38 01 92')

  const { time } = await linkedDay({ engineDevice: 'OBD-II' })
  const waiting = serialLink.cmdQ.length
  // No time passes in this loop, so the pump takes nothing out. Fifty equal packets leave one in
  // the queue, and the run command is the second.
  for (let n = 0; n < 50; n++) queueFramedCommand('P', [16], 3 * SECOND)
  sendRunCommand()
  expect(serialLink.cmdQ.length).toBe(waiting + 2)
  await time.passes(30 * SECOND)
  // Of the run command just the sync byte, the letter and the number of parameters are logged. The
  // line break right after them shows that no parameter follows.
  expect(engineLink.btLog).toContain('TX:7D 52 10<br>')
})

test('the truck gets another kind of device, and its own back', async () => {
  const { time, cab, server, phone } = await linkedDay()
  const { truck } = cab
  truck.startEngine()
  const fits = async (make: Make) => {
    // This `serial` belongs to the fitted device and hides the imported link state. The server has
    // to learn it before the settings are loaded, or the app would still look for the old device.
    const { serial } = cab.fit(make)
    learn(server, { vin: truck.state.vin, make, serial })
    await loadMobileSettings({ force: true })
    await time.passes(3 * MINUTE)
    return [cab.device.isHeard(), engineHeard() === 'talks', obdData.lastVIN]
  }
  expect(await fits('OBD-II')).toEqual([true, true, truck.state.vin])
  expect(await fits('IOSiX')).toEqual([true, true, truck.state.vin])
  // The driver wasn't asked anything during either change.
  expect(phone.dialogs.open).toEqual([])
})

test('a truck on the road looks for its missing adapter once a minute, not without a pause', async () => {
  const { device, driver, phone, time, truck } = await linkedDay({ engineDevice: 'OBD-II' })
  truck.startEngine()
  await driver.goes(ON_DUTY)
  truck.drive()
  await time.passes(2 * MINUTE)
  device.unplug()
  // Lets the loss be noticed first, so that the spy counts only the steady search.
  await time.passes(MINUTE)
  const connect = vi.spyOn(phone.bluetoothSerial, 'connect')
  // Ten minutes hold at most 11 rounds at one a minute, with two attempts each: 22.
  await time.passes(10 * MINUTE)
  // Each attempt tries the remembered adapter, and then the first one in the list: here it is the same.
  expect(connect.mock.calls.length).toBeLessThanOrEqual(22)

  device.plugIn()
  // A full minute until the next round, and 15 s for it to connect.
  await time.passes(75 * SECOND)
  expect(device.isHeard()).toBe(true)
})

test.each(['connect', 'isEnabled'] as const)(
  "the adapter is linked again after a '%s' that the phone never answered",
  async (call) => {
    const { device, phone, time } = await linkedDay({ engineDevice: 'OBD-II' })
    // A promise that never settles. Restoring the method later doesn't free the attempt that
    // already waits for it.
    const silent = vi.spyOn(phone.bluetoothSerial, call).mockReturnValue(new Promise<never>(() => undefined))
    closeLinks()
    void linkNow()
    await time.passes(10 * SECOND)
    silent.mockRestore()
    // Longer than the 3 minutes after which `connectInTime` gives up the hanging attempt and lets
    // a new one begin.
    await time.passes(4 * MINUTE)
    expect(device.isHeard()).toBe(true)
  },
)

test('a phone that wakes keeps its link, whenever it fell asleep', async () => {
  const { time, truck } = await linkedDay({ engineDevice: 'OBD-II' })
  truck.startEngine()
  await time.passes(MINUTE)
  const { linkedAt } = hearing
  for (let sleeps = 0; sleeps < 30; sleeps++) {
    time.sleeps(10 * MINUTE)
    // Being awake for 2.9 s moves the next sleep by 0.1 s against a rhythm of 3 s, such as the
    // pump's beat. Thirty rounds go through all of it.
    await time.passes(2.9 * SECOND)
  }
  expect(hearing.linkedAt).toBe(linkedAt)
})
