/*
 * Plays whole dialogues between the app and an engine adapter in simulated time. Tests with
 * `linkedDay` let a simulated truck answer, while those with `scriptedAdapter` say each reply
 * themselves, so that silence, searches and broken lines can be staged. The scripted dialogue is
 * handed over while the first `0100` waits for its answer. What was understood is read from shared
 * records such as `obdData` and from the commands the adapter heard.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { linkedDay } from '../../../sim/linkedDay.ts'
import { scriptedFarEnd } from '../../../sim/phone/line.ts'
import { db } from '../../config/db.ts'
import { configText, setConfigSettingsStr } from '../../config/settings.ts'
import { modalButton, prompt } from '../../core/screen/prompts/prompt.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { engineHeard, speedBroadcasting } from '../../records/engine/engineHeard.ts'
import { engineTuning } from '../../records/engine/engineTuning.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { serialLink } from '../../records/engine/serialLink.ts'
import { routeData } from '../../records/route/routeData.ts'
import { connectAdapter } from '../connection/link.ts'
import { takeReading } from './values.ts'

test('an adapter tells who the truck is, how fast it goes and how far it came', async () => {
  const { truck, time } = await linkedDay({ engineDevice: 'OBD-II' })
  truck.drive()
  await time.passes(5 * MINUTE)
  expect([obdData, speedBroadcasting()]).toMatchObject([
    { lastVIN: truck.state.vin, protocol: 'CAN 11' },
    true,
  ])
  // The app's speed is cut to whole mph and dates from the last poll, so it may lag a little
  // behind the moving truck.
  expect(Math.abs(obdData.lastTruckSpeed - truck.state.speedKmh * 0.621371)).toBeLessThan(3)
  // The `4131` reply has two bytes for the distance, too few for the whole odometer. Expected are
  // the kilometers above 393,000, rounded to miles.
  expect(routeData.routeODEnd).toBe(Math.round((Math.floor(truck.state.odometerKm) - 393_000) * 0.621371))
  // The day began with an odometer that this engine doesn't know.
  expect(routeData.routeODStart).toBeLessThanOrEqual(routeData.routeODEnd!)
  // `beginValues` stores both. Together they let `decideJ1939` recognize a known adapter and truck
  // without asking the driver.
  expect([configText('OBD_PROTOCOL'), configText('MODEM_SN')]).toEqual(['CAN 11', '115510473982'])
  const [row] = await db.read('SELECT * FROM obddata ORDER BY obdtime DESC LIMIT 1')
  expect(row).toMatchObject({ vin: truck.state.vin, modemsn: '115510473982', dist: routeData.routeODEnd })
})

test('the last speed of an engine that was switched off while rolling is forgotten', async () => {
  const { truck, time } = await linkedDay({ engineDevice: 'OBD-II' })
  truck.drive()
  await time.passes(3 * MINUTE)
  expect(obdData.lastTruckSpeed).toBeGreaterThan(30)
  truck.stopEngine()
  await time.passes(2 * MINUTE)
  expect([obdData, speedBroadcasting()]).toMatchObject([{ lastTruckSpeed: 0 }, false])
})

test('an adapter that was plugged in before the engine ran finds the truck once it does', async () => {
  const { truck, time } = await linkedDay({ engineDevice: 'OBD-II' })
  await time.passes(5 * MINUTE)
  expect(obdData.lastVIN).toBe('')
  truck.startEngine()
  await time.passes(MINUTE)
  expect(obdData.lastVIN).toBe(truck.state.vin)
  expect(engineHeard()).toBe('talks')
})

test('a VIN that can’t be read doesn’t make the truck another one', async () => {
  const { truck, time } = await linkedDay({ engineDevice: 'OBD-II' })
  truck.startEngine()
  await time.passes(MINUTE)
  const { lastTruckDistance, lastVIN } = obdData
  // An empty value is what an unreadable VIN becomes. Only a different, non-empty VIN may reset
  // the distance to -1.
  for (const value of ['', truck.state.vin]) takeReading({ kind: 'vin', value })
  expect(obdData).toMatchObject({ lastTruckDistance, lastVIN })
})

/** An adapter that says only what the test has it say, and has told its serial number. */
async function scriptedAdapter() {
  const day = await simulatedDay({ settings: { PendingEngineConnection: 1 } })
  // No adapter was near as the app started.
  day.phone.dialogs.answer('Ok')
  const { farEnd, heard, say } = scriptedFarEnd()
  const device = { address: '00:04:3E:00:00:01', name: 'OBDLink LX', paired: true, farEnd }
  day.phone.bluetoothSerial.devices.push(device)
  day.phone.dialogs.answer('OBDLink LX - 00:04:3E:00:00:01')
  await connectAdapter()
  await day.time.passes(SECOND)
  const untilAsked = async (command: string) => {
    // Waits 20 simulated seconds at most, and compares only the latest command heard.
    for (let tries = 0; tries < 200 && heard.at(-1) !== `${command}\r`; tries++)
      await day.time.passes(SECOND / 10)
    expect(heard.at(-1)).toBe(`${command}\r`)
  }
  // No earlier start-up command gets an answer here. Their timeouts add up to 6 seconds, well
  // within the wait.
  await untilAsked('STSN')
  say('115510473982\r\r>')
  await untilAsked('0100')
  return { ...day, heard, say, untilAsked }
}

test('a truck that answers at once needs no search', async () => {
  const { say, untilAsked } = await scriptedAdapter()
  // The bus is still unknown, so `collect` looks for `4100` anywhere in the line instead of
  // cutting off a header.
  say('7E8064100BE3EB813\r\r>')
  await untilAsked('STPRS')
})

// `SEARCHING` starts a timer that `UNABLE TO CONNECT` cancels. `NO DATA` comes without a search,
// and `hearNothing` itself must ask again.
test.each(['SEARCHING...\rUNABLE TO CONNECT', 'NO DATA'])(
  'a truck of which the adapter says %j is asked three times',
  async (told) => {
    const { say, heard, time, untilAsked } = await scriptedAdapter()
    for (let attempt = 1; attempt <= 3; attempt++) {
      await untilAsked('0100')
      expect(heard.filter((command) => command === '0100\r')).toHaveLength(attempt)
      say(`${told}\r\r>`)
      // The latest command is still the old `0100`. Without this pause the next `untilAsked` could
      // be content with it before the repeat goes out.
      await time.passes(SECOND / 5)
    }
    await untilAsked('STPRS')
  },
)

test("an adapter in a tractor reads the truck's own bus, once the driver has said that it is one", async () => {
  const { say, time, untilAsked, heard } = await scriptedAdapter()
  // The question about the truck is raised only for a `FRAMED_DEVICE` connection. Otherwise the
  // third failure leads straight to `STPRS`.
  await setConfigSettingsStr('ENABLE_ENGINE_CONNECTION', 2)
  for (let attempt = 1; attempt <= 3; attempt++) {
    await untilAsked('0100')
    say('UNABLE TO CONNECT\r\r>')
    await time.passes(SECOND / 5)
  }
  expect(prompt.shown?.modalTitle).toBe('TRUCK TYPE')
  modalButton(1)
  await untilAsked('STP42')
  say('OK\r\r>')
  for (let second = 0; second < 30; second++) {
    // The last byte is the speed: 64 hex is 100 km/h, cut to 62 mph. The second line is all F,
    // meaning not available, and must not replace it.
    if (heard.at(-1) === '00FE6C\r') say('60FE6C00 00 00 00 00 00 00 00 64\r60FE6C00 FFFFFFFFFFFFFFFF\r\r>')
    // Sender 31 isn't the engine and is passed over. From sender 00, `A0860100` turned around is
    // 100,000 counts of 5 meters: 500 km, or 311 miles.
    if (heard.at(-1) === '00FEC1\r') say('60FEC131 FFFFFFFA 00000000\r60FEC100 A0860100 00000000\r\r>')
    await time.passes(SECOND)
  }
  expect(obdData).toMatchObject({ protocol: 'j1939', lastTruckSpeed: 62, lastTruckDistance: 311 })
})

test('an engine that tells all but its speed drives no more at the last one', async () => {
  const { say, heard, time, untilAsked } = await scriptedAdapter()
  say('7E8064100BE3EB813\r\r>')
  await untilAsked('STPRS')
  say('AUTO, ISO 15765-4 (CAN 11/500)\r\r>')
  await untilAsked('010D1')
  say('7E803410D64\r\r>')
  expect(obdData.lastTruckSpeed).toBe(62)
  // For a minute only `01211` is answered. That is a sign of life without a speed, so the adapter
  // isn't silent, yet the old 62 must go.
  for (let tenth = 0; tenth < 600; tenth++) {
    if (heard.at(-1) === '01211\r') say('7E80441210000\r\r>')
    await time.passes(SECOND / 10)
  }
  expect([obdData, speedBroadcasting()]).toMatchObject([{ lastTruckSpeed: 0 }, false])
})

test('a carrier that sends no time between two reads floods no adapter', async () => {
  const { time, truck } = await linkedDay({ engineDevice: 'OBD-II', settings: { ModemReadFrequency: 0 } })
  expect(engineTuning.modemReadFrequency).toBe(0)
  truck.startEngine()
  truck.drive()
  await time.passes(5 * MINUTE)
  // A tick queues at most five different requests, and the queue takes no second one that is the
  // same, so it stays short even without a pause between ticks.
  expect(serialLink.cmdQ.length).toBeLessThan(8)
  truck.brake()
  await time.passes(30 * SECOND)
  expect(obdData.lastTruckSpeed).toBe(0)
})

test('whatever an adapter says, the next commands go out', async () => {
  const { say, heard, time } = await scriptedAdapter()
  const word = fc.constantFrom(
    'NO DATA',
    '7E8',
    '10FF4902',
    '4100',
    '410D',
    '>',
    '\r',
    'SEARCHING...',
    'STOPPED',
    '7E803410D3C\r',
    'FF',
  )
  const talk = fc.array(fc.oneof(word, fc.string({ maxLength: 12 })), { maxLength: 12 })
  // The fixed seed gives the same 300 samples on each run. All are said before simulated time
  // moves on.
  for (const words of fc.sample(talk, { numRuns: 300, seed: 7 })) say(words.join(''))
  await time.passes(2 * MINUTE)
  const before = heard.length
  await time.passes(MINUTE)
  // Commands must still be going out after the noise, and the queue must not have piled up behind
  // one that was never removed.
  expect(heard.length).toBeGreaterThan(before + 5)
  expect(serialLink.cmdQ.length).toBeLessThan(20)
})
