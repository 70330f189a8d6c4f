/*
 * Feeds text to the readers of both devices as a link would, cut anywhere and mixed with noise,
 * and checks what reaches the tables, the shared records and the commands sent back. The first
 * three tests draw their input at random and state what must hold for any of it; the others play a
 * fixed conversation. A test that looks at a table first lets the simulated time settle or pass.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { setConfigID } from '../../config/settings.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { deviceTalk } from '../../records/engine/deviceTalk.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { onDataProcess, onDataProcessPT } from '../deviceText.ts'
import { column, engineLine, liveLine, openWire, periodicLine } from '../testing/wire.ts'
import { wholeLines } from '../wholeLines.ts'

/**
 * Cuts a text into consecutive pieces that give it again when joined. The remainder by length + 1
 * allows a cut at the very end, and an empty text: 'abcd' with the cuts [7, 1] is cut at 2 and 1,
 * which gives 'a', 'b' and 'cd'. Equal cuts give empty pieces.
 */
const cutAt = (text: string, cuts: number[]) =>
  [0, ...cuts.map((cut) => cut % (text.length + 1)).sort((one, other) => one - other)].map(
    (from, place, all) => text.slice(from, all[place + 1]),
  )

test('wherever a text is cut, its lines are the same', () => {
  const text = fc
    .array(fc.constantFrom('\r', '\n', '\r\n', 'a', ',', '1'), { size: 'medium' })
    .map((all) => all.join(''))
  fc.assert(
    fc.property(
      text,
      fc.array(fc.nat()),
      fc.constantFrom('\r\n' as const, '\r' as const),
      (all, cuts, end) => {
        let read = { lines: [] as string[], rest: '' }
        for (const piece of cutAt(all, cuts)) {
          // The unfinished rest goes in again with the next piece; without it a line, or a '\r\n',
          // that is cut in its middle would be lost.
          const { lines, rest } = wholeLines(read.rest, piece, end)
          read = { lines: [...read.lines, ...lines], rest }
        }
        expect(read).toEqual(wholeLines('', all, end))
      },
    ),
  )
})

test('lines that lost their head or tail, and noise between them, make no false row and delete nothing unstored', async () => {
  const { time } = await simulatedDay()
  tabletPair.assetID = 7
  const first = Date.now() / SECOND - 3600
  // Record 100 lies at `first`, 101 a minute later and 102 two minutes later.
  const records = [100, 101, 102].map((number) => periodicLine(number, first + number * 60 - 6000))
  const lines = [
    ...records,
    engineLine('Engineon', 103, first),
    liveLine({ rpm: 0 }),
    'DEBUG: DELETED: 100',
    'Fuel: 1',
  ]
  const piece = fc.oneof(
    fc.constantFrom(...lines).map((line) => `${line}\r\n`),
    fc.tuple(fc.constantFrom(...lines), fc.nat(110)).map(([line, cut]) => `${line.slice(cut)}\r\n`),
    // A line that is cut, with the next one on its heels.
    fc
      .tuple(fc.constantFrom(...lines), fc.nat(110))
      .map(([line, cut]) => `${line.slice(0, cut)}${liveLine({ rpm: 0 })}\r\n`),
    fc.uint8Array().map((bytes) => `${String.fromCharCode(...bytes)}\r\n`),
  )
  await fc.assert(
    fc.asyncProperty(fc.array(piece), fc.array(fc.nat()), async (pieces, cuts) => {
      const wire = openWire('access point')
      wire.says('Buffer: 100,104')
      for (const text of cutAt(pieces.join(''), cuts)) onDataProcess(wire.line, text)
      await time.settled()

      const stored = await column('iosixstr', 'periodic')
      const transitions = await column('type || histtime', 'enginetrans')
      // The first 17 characters are the head 'Record: Periodic,', which isn't stored. A row made
      // of a torn line would match none of the three.
      expect(records.map((line) => line.slice(17))).toEqual(expect.arrayContaining(stored))
      // The runs share the one day set up above, so the same record comes again and again, yet it
      // must not make a second row.
      expect(new Set(stored).size).toBe(stored.length)
      expect([[], [`1${first}`]]).toContainEqual(transitions)
      const numbers = [...stored.map((text) => text.slice(-3)), ...transitions.map(() => '103')]
      // The left side has a DELETE for each stored record, by the number in its last three
      // characters, and 103 for the engine's start. A command that isn't among them, such as a
      // deletion of something unstored, fails.
      expect(numbers.map((number) => `DELETE,${number}`)).toEqual(expect.arrayContaining(wire.commands()))
      // A torn odometer, such as 160 km in place of 160,934.4, would show here as another number.
      expect([-1, 0, 100_000]).toContain(obdData.lastTruckDistance)
    }),
    { numRuns: 300 },
  )
})

test('no text of either device throws, or leaves a value that is no number', async () => {
  const { time } = await simulatedDay()
  const field = fc.oneof(
    fc.constantFrom('', '0', '1', '-1', '1e999', 'B', '06/10/26', '12:00:00', '.'),
    fc.double().map(String),
    fc.string(),
  )
  const head = fc.constantFrom(
    'Data: 1,',
    'Data: 0,',
    'Buffer: ',
    'Record: Periodic,',
    'Record: Engineon,',
    'Flash: ',
    'Fuel: ',
  )
  const iosix = fc
    .tuple(head, fc.array(field, { maxLength: 24, size: 'max' }))
    .map(([start, fields]) => `${start}${fields}\r\n`)
  const tag = fc.tuple(fc.constantFrom(...'OVHRGESPMBvLlDTN'), field).map((pair) => `&${pair.join('=')}`)
  const pt30 = fc.array(tag).map((tags) => `$REV${tags.join('')}\r`)
  await fc.assert(
    fc.asyncProperty(iosix, pt30, async (one, other) => {
      onDataProcess(openWire().line, one)
      onDataProcessPT(openWire().line, other)
      await time.settled()
      expect(
        Object.entries(obdData).filter(([, value]) => typeof value === 'number' && !Number.isFinite(value)),
      ).toEqual([])
    }),
    { numRuns: 1000 },
  )
})

test('of a stream the latest whole line is stored each minute, and an engine without trouble codes says so', async () => {
  const { time } = await simulatedDay()
  const wire = openWire()
  // The last text is two lines run together. It has the tag 'Fuel:' and so counts as that stream,
  // but 63.9 must stay the latest whole value.
  wire.says(liveLine(), 'Fuel: 64.0', 'Fuel: 63.9', 'Fuel: 6Engine: 276')
  await time.passes(3 * MINUTE)
  expect(await column("type || ' ' || datastream", "enginetrans WHERE datastream != ''")).toEqual([
    '3 Fuel: 63.9',
    '4 Diagnostic: ,0,0',
  ])
})

test('the debug text keeps its newest part, without the chatter', async () => {
  await simulatedDay()
  // 3000 texts of 57 characters make 171,000, well over the 100,000 that are kept. The texts are
  // joined without a separator, so an 'x' stands right before the last one.
  openWire().says(...Array<string>(3000).fill(`DEBUG: ${'x'.repeat(50)}`), 'DEBUG: last', 'DEBUG: Trying CAN')
  expect(deviceTalk.iOSixDebugResponse).toHaveLength(100_000)
  expect(deviceTalk.iOSixDebugResponse.endsWith('xDEBUG: last')).toBe(true)
})

test('a new program is noted under the version of its generation', async () => {
  const { time } = await simulatedDay()
  Object.assign(firmware, { UPDATE_FW: '119', UPDATE_FW2: '312', UPDATE_FW5: 'B21' })
  setConfigID('MODEM_SN', 'D4CA6E7130F2')
  // The device tells that it runs B20, so of the three versions on offer the event must name B21.
  openWire().says(liveLine({ firmware: 'B20' }), 'Flash Successful')
  await time.settled()
  expect(await column('msg', 'eventlog')).toContain('Plugin Firmware updated to version B21')
})

test('a transfer of a program keeps the history off the link', async () => {
  const { time } = await simulatedDay()
  tabletPair.assetID = 7
  const wire = openWire()
  firmware.updateBegunAt = Date.now()
  wire.says('Buffer: 100,110')
  await time.passes(MINUTE)
  expect(wire.commands()).toEqual([])
  // The same text now brings a request, which proves that only the transfer held it back before.
  firmware.updateBegunAt = 0
  wire.says('Buffer: 100,110')
  await time.passes(MINUTE)
  expect(wire.commands()).toContain('REQUEST,100')
})
