/*
 * Drives an engine device in a simulated cab from the phone's side, over the simulated Bluetooth
 * radio. `inCab` stops the clock, puts the phone in the cab and fits the device. The tests then
 * connect, subscribe and write, and let time pass to collect the lines that were sent.
 */
import { expect, test } from 'vitest'
import { HOUR, MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { simulatedBluetoothLe } from '../../phone/bluetoothLe.ts'
import { simulatedPosition } from '../../phone/senses.ts'
import { steppedTime } from '../../time.ts'
import { simulatedCab } from '../cab.ts'

const uart = (part: number) => `6e40000${part}-b5a3-f393-e0a9-e50e24dcca9e`
const DATA = { service: '0001', characteristic: '0001' }
const PLACES = {
  IOSiX: [DATA, DATA],
  PT30: [3, 2].map((part) => ({ service: uart(1), characteristic: uart(part) })),
}

function inCab(make: keyof typeof PLACES) {
  const time = steppedTime()
  // Moves the clock by the difference to noon UTC on 10 June 2026; the dates and times expected
  // below count from there.
  time.sleeps(Date.UTC(2026, 5, 10, 12) - Date.now())
  const radio = simulatedBluetoothLe()
  const cab = simulatedCab()
  cab.carries({ bluetoothLe: radio, position: simulatedPosition() })
  const device = cab.fit(make)
  const [notifiesAt, listensAt] = PLACES[make]
  const packets: Uint8Array[] = []
  const phone = {
    losses: 0,
    connects: () => radio.connect(device.address, () => phone.losses++),
    async listens() {
      await phone.connects()
      await radio.subscribe(device.address, notifiesAt, (packet) => packets.push(packet))
    },
    writes: (text: string) =>
      radio.write(device.address, listensAt, new TextEncoder().encode(text), 'answered'),
    async hears(ms: number) {
      await time.passes(ms)
      // Emptying `packets` makes each call return only new lines. An IOSiX packet loses its index
      // byte, and the last piece, empty or an unfinished line, is dropped.
      const texts = packets
        .splice(0)
        .map((packet) => String.fromCharCode(...packet.slice(make === 'IOSiX' ? 1 : 0)))
      return texts.join('').split(/\r\n?/).slice(0, -1)
    },
    async asks(command: string) {
      // An IOSiX takes a command only after a zero byte. It answers 40 ms later, so 100 ms are
      // enough.
      await phone.writes(`\0${command}\r\n`)
      return phone.hears(100)
    },
  }
  return { time, radio, cab, truck: cab.truck, device, packets, phone }
}

test('an IOSiX tells the engine each second, and its streams while they are on', async () => {
  const { truck, phone } = inCab('IOSiX')
  await phone.listens()
  truck.startEngine()
  expect(await phone.hears(SECOND)).toEqual([
    'Data: 1,1XKYDP9X1KJ253118,650,0,412618.400,0.000,9874.20,0.00,14.1,06/10/26,12:00:01,37.065500,-94.542000,0,116,9,312,0.9,103,312',
    'Buffer: 100,102',
  ])
  await phone.asks('ENABLE,0')
  expect(await phone.hears(SECOND)).toContainEqual(expect.stringMatching(/^Fuel: /))
  await phone.asks('DISABLE,0')
  // Only the live line is left: the buffer report came in the first second and is next due in the
  // eighth.
  expect(await phone.hears(SECOND)).toHaveLength(1)
})

test('its history fills unheard, across the wrap, and loses only what is deleted', async () => {
  const { time, cab, truck, device, phone } = inCab('IOSiX')
  device.history.beginsAt(65500)
  truck.drive()
  cab.passesUnheard(3 * HOUR, time)
  await phone.listens()
  // 65500 to 65535 and 0 to 145 make 182 records: one for the engine's start and 181 periodic
  // ones, the last from the second just heard.
  expect(await phone.hears(SECOND)).toContain('Buffer: 65500,145')
  expect(await phone.asks('REQUEST,65500')).toEqual([
    'Record: Engineon,1XKYDP9X1KJ253118,412618.401,65500,1781092801,65500',
  ])
  const [periodic] = await phone.asks('REQUEST,0')
  // Record 0 is the 37th: the engine's start, a periodic one in the same second, then 35 more, a
  // minute apart.
  expect(periodic.split(',').slice(12)).toEqual([String(1781092801 + 35 * 60), '0'])
  expect(await phone.asks('DELETE,0')).toEqual(['DEBUG: DELETED: 0'])
  expect(await phone.asks('REQUEST,0')).toEqual(['Record: Notfound'])
  expect(simulatedCab(JSON.parse(JSON.stringify(cab.saved()))).device.history.held).toHaveLength(181)
})

test.each([
  ['losesNext', [1, 2, 3]],
  ['repeatsNext', [0, 0, 1]],
  ['delaysNext', [1, 0, 2]],
] as const)('the air %s', async (mishap, indexes) => {
  const { time, device, packets, phone } = inCab('IOSiX')
  await phone.listens()
  device.air[mishap]()
  await time.passes(SECOND)
  // The first byte is the packet's index, so a late packet 0 shows as 1, 0, 2.
  expect(packets.slice(0, 3).map(([index]) => index)).toEqual(indexes)
})

type World = ReturnType<typeof inCab>

// Each row tells what breaks the link and what mends it. A reset device is away for four seconds,
// so ten are enough.
test.each<[string, (world: World) => unknown, (world: World) => unknown]>([
  ['unplugged', ({ device }) => device.unplug(), ({ device }) => device.plugIn()],
  ['out of range', ({ device }) => device.leavesRange(), ({ device }) => device.comesInRange()],
  ['reset', ({ phone }) => phone.asks('RESET'), ({ time }) => time.passes(10 * SECOND)],
  [
    'switched off',
    ({ radio }) => Object.assign(radio, { on: false }),
    ({ radio }) => Object.assign(radio, { on: true }),
  ],
])('%s, the link is lost, and its subscription with it', async (_, begins, ends) => {
  const world = inCab('IOSiX')
  const { phone } = world
  await phone.listens()
  await begins(world)
  expect([phone.losses, (await phone.connects()).ok]).toEqual([1, false])
  await ends(world)
  expect((await phone.connects()).ok).toBe(true)
  // The new connection alone brings no packets.
  expect(await phone.hears(MINUTE)).toEqual([])
  await phone.listens()
  expect(await phone.hears(SECOND)).not.toEqual([])
})

test('a PT30 sends its oldest record until that is acknowledged', async () => {
  const { time, cab, truck, phone } = inCab('PT30')
  truck.drive()
  cab.passesUnheard(MINUTE, time)
  await phone.listens()
  const stored = async (ms: number) => (await phone.hears(ms)).filter((record) => record.includes('&l=0&'))
  const powerOn = expect.stringMatching(/^\$REV&l=0&N=100&D=20260610&T=120000&.*&E=PW1$/)
  expect(await stored(15 * SECOND)).toEqual([powerOn, powerOn])
  await phone.writes('$SEV&S=0&N=100&')
  // One acknowledgement in two writes: the device has to join them before it goes on to record
  // 101.
  await phone.writes('D=20260610\r')
  expect(await stored(100)).toEqual([expect.stringMatching(/&N=101&.*&E=EN1$/)])
})
