/*
 * Checks `readSerial` on bare text first, then plays simulated days with an engine device on the
 * cable. Each of those tests calls `onCable`, acts through the device, truck or phone that it gets
 * back, and usually lets simulated time pass before it looks at the outcome. The outcome lies in
 * shared records such as `obdData`, `routeData` and `tabletPair`, so what a test reads depends on
 * the steps before it and on how long the clock has run.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { isLinked, linkedDay } from '../../../sim/linkedDay.ts'
import { configText } from '../../config/settings.ts'
import { setLoginStatus } from '../../config/signIn.ts'
import { modalButton, prompt } from '../../core/screen/prompts/prompt.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { speedBroadcasting } from '../../records/engine/engineHeard.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { routeData } from '../../records/route/routeData.ts'
import { changeTabletPair } from '../pairing/pairingFile.ts'
import { readSerial } from './serialText.ts'

const SERIAL = '98CDAC5E0377'
const onCable = () => linkedDay({ engineDevice: 'USB' })

// The id is the third part between colons: `INFO: DEVICE ID: 98CDAC5E0377` splits into `INFO`,
// `DEVICE ID` and the serial. `DEVICE ID:A1` has only two parts and brings an empty object, as
// does `A1,41,S`, whose commas fail the check for letters and digits.
test.each([
  ['the first line', 'Data: 1,A\r', [{ record: 'Data: 1,A' }]],
  ['the next ones', 'x\r\nData: 1,A\r\nData: 1,B\r', [{}, { record: 'Data: 1,A' }, { record: 'Data: 1,B' }]],
  ['an id', `\nINFO: DEVICE ID: ${SERIAL}\r`, [{ deviceID: SERIAL }]],
  ['an id that would break the pairing file', '\nINFO: DEVICE ID: A1,41,S\r', [{}]],
  ['half an id', '\nDEVICE ID:A1\r', [{}]],
])('the port brings %s', (_, text, heard) => {
  expect(readSerial('', text).heard).toEqual(heard)
})

test('bytes may be cut anywhere, and a line without end doesn’t fill the phone', () => {
  const text = `\nData: 1,A\r\nINFO: DEVICE ID: ${SERIAL}\r\nData: 1,B\r\n`
  fc.assert(
    fc.property(fc.array(fc.nat(text.length)), (cuts) => {
      // Cuts may repeat or fall on either end, which makes empty pieces that must do no harm. The
      // comparator is needed: a plain sort compares numbers as text and puts 10 before 9.
      const places = [0, ...cuts.sort((a, b) => a - b), text.length]
      // After `slice(1)`, `n` points at the place before `end`: cuts at 3 and 5 give the pieces 0
      // to 3, 3 to 5 and 5 to the end.
      const pieces = places.slice(1).map((end, n) => text.slice(places[n], end))
      let rest = ''
      const heard = pieces.flatMap((piece) => {
        const read = readSerial(rest, piece)
        rest = read.rest
        return read.heard
      })
      // The last line feed has no carriage return after it, so it waits in `rest` and brings no
      // empty fourth entry.
      expect(heard).toEqual([{ record: 'Data: 1,A' }, { deviceID: SERIAL }, { record: 'Data: 1,B' }])
    }),
  )
  // With 100,000 characters already waiting, 500 more must not make the rest longer.
  expect(readSerial('x'.repeat(100_000), 'y'.repeat(500)).rest.length).toBe(100_000)
})

test('the device on the cable becomes the chosen one, and is heard without a break', async () => {
  const { device, time, truck } = await onCable()
  truck.startEngine()
  truck.drive()
  for (let n = 0; n < 20; n++) {
    await time.passes(10 * SECOND)
    // `n` stands in the array so that a failure names its round. Only the first 10 seconds may end
    // without a speed.
    expect([n, isLinked(), obdData.rawSpeed > 0 || n === 0]).toEqual([n, true, true])
  }
  expect(device.isHeard()).toBe(true)
  expect(['MODEM_SN', 'MODEM_ADDRESS'].map((key) => configText(key as 'MODEM_SN'))).toEqual([
    SERIAL,
    '98:CD:AC:5E:03:77',
  ])
})

test('a device that is pulled out leaves no speed behind, and is heard again when it is back', async () => {
  const { device, time, truck } = await onCable()
  truck.startEngine()
  truck.drive()
  await time.passes(MINUTE)
  device.unplug()
  await time.passes(SECOND)
  expect([isLinked(), obdData.rawSpeed, speedBroadcasting()]).toEqual([false, 0, false])
  // Here the tablet isn't paired by its cable, so losing the device must not set this flag; the
  // next test shows the opposite.
  expect(routeData.coDriverNotDriving).toBe(false)
  device.plugIn()
  await time.passes(3 * SECOND)
  expect(isLinked()).toBe(true)
})

test('a tablet that is paired by its cable is in the truck while the device talks', async () => {
  const { device, time } = await onCable()
  await changeTabletPair({ fobID: SERIAL, assetID: 41, pluginType: 'S' })
  device.unplug()
  // No time passes before this look: pulling the cable has to change both values at once.
  expect([routeData.coDriverNotDriving, engineLink.lastSerialMsg]).toEqual([true, 0])
  await time.passes(2 * MINUTE)
  device.plugIn()
  await time.passes(3 * SECOND)
  expect([routeData.coDriverNotDriving, isLinked()]).toEqual([false, true])
})

test('the driver pairs the device to a truck; a question that he leaves comes again', async () => {
  const { phone, time } = await onCable()
  await time.passes(MINUTE)
  const leaves = () => {
    phone.dialogs.answer('dismisses')
    modalButton(1)
  }
  expect(prompt.shown?.modalTitle).toBe('PAIR TO PLUGIN')
  leaves()
  await time.passes(MINUTE)
  expect(prompt.shown?.modalTitle).toBe('PAIR TO PLUGIN')

  // Without a driver there is no carrier to pair it for.
  leaves()
  setLoginStatus(false)
  await time.passes(MINUTE)
  expect(prompt.shown).toBeUndefined()
  setLoginStatus(true)
  await time.passes(MINUTE)

  phone.dialogs.answer('Truck 118')
  modalButton(1)
  await time.passes(5 * SECOND)
  expect(tabletPair).toMatchObject({ fobID: SERIAL, assetID: 41, pluginType: 'S', loaded: true })
  // The fifth field must be a number above zero without leading zeros; the others are fixed.
  expect(await phone.files.readText('storage/tabletpair.dat')).toMatchObject({
    value: expect.stringMatching(`^${SERIAL},41,S,0,[1-9]\\d*,0$`),
  })
  await time.passes(2 * MINUTE)
  expect(prompt.shown).toBeUndefined()
})

test('a full phone keeps no pairing, and tells the driver so', async () => {
  const { phone, server, time } = await onCable()
  await time.passes(MINUTE)
  phone.files.write = async () => ({ ok: false, why: 'full' })
  phone.dialogs.answer('Truck 124')
  modalButton(1)
  await time.passes(5 * SECOND)
  expect(phone.dialogs.open.at(-1)?.message).toBe('Tablet paring failed!')
  // The failed write must leave no half pairing: the phone's record names no truck, and the
  // server's asset doesn't carry the serial of the device on the cable.
  expect([tabletPair.assetID, server.holdings.assets[1].FI]).toEqual([0, '98CDAC5E0124'])
})

test('no noise sticks the port or starts an update', async () => {
  const { device, time } = await onCable()
  const bits = fc.constantFrom('Data: ', 'DEVICE ID:', ':', 'Flash:', '\r\n', '\r', '\n', ',,,,1,')
  // The fixed seed gives the same 60 samples in each run. They all go to one device on one day, so
  // leftovers of one sample meet the next.
  for (const pieces of fc.sample(fc.array(fc.oneof(fc.string({ unit: 'binary' }), bits)), {
    seed: 141,
    numRuns: 60,
  })) {
    device.says(pieces.join(''))
    await time.passes(SECOND)
  }
  await time.passes(MINUTE)
  expect([isLinked(), firmware.updateBegunAt]).toEqual([true, 0])
})
