/*
 * Runs whole firmware updates against a simulated truck, device and phone, in simulated time. Each
 * test puts an image into the phone's cache, orders the update and lets time pass. The order opens
 * the link anew, and the new connection leads through the bootloader. What counts afterwards is
 * the program in the device, the message on the screen and whether the engine is heard again. The
 * order and the packet size are shared state in `bootloader`, which the tests set directly.
 */
import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { type Day, linkedDay } from '../../../sim/linkedDay.ts'
import { prompt } from '../../core/screen/prompts/prompt.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { engineHeard } from '../../records/engine/engineHeard.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { malfunctions } from '../../records/engine/malfunctions.ts'
import { bootloader, toggleUpdateOrder } from './plan.ts'

const image = readFileSync(`${import.meta.dirname}/testing/program.hex`, 'latin1')
const FLASH_WRITE = 0x10

async function dayWithImage(content?: string): Promise<Day> {
  const day = await linkedDay({ engineDevice: 'J1939' })
  day.truck.startEngine()
  // The first connection passes through the bootloader too, and must be over before an update is
  // ordered.
  await day.time.passes(30 * SECOND)
  expect(engineHeard()).toBe('talks')
  firmware.UPDATE_FW = 'program.hex'
  if (content !== undefined) await day.phone.files.write('cache/program.hex', content)
  return day
}

/** The program that the device was given, byte by byte. A hole in it shows as `NaN`. */
function programOf({ device }: Day): number[] {
  const { program = new Map<number, number>() } = device.setUp
  // The length is the number of bytes, not the highest address: with bytes at 0, 1 and 3 there are
  // three places, and the last is `NaN`.
  return Array.from({ length: program.size }, (_, at) => program.get(at) ?? Number.NaN)
}

const told = () => prompt.shown?.modalMsg

test('a device takes its new firmware, and reports again', async () => {
  const day = await dayWithImage(image)
  // The 304 bytes go out as four parts of 64 and one of 48.
  bootloader.maxByteCount = 64
  toggleUpdateOrder()
  await day.time.passes(MINUTE)
  const program = Array.from({ length: 300 }, (_, at) => (at < 4 ? [44, 1, 0, 0][at] : (at * 7 + 3) % 251))
  expect(programOf(day)).toEqual([...program, 255, 255, 255, 255])
  expect(told()).toBe('The engine device has its new firmware.')
  expect([engineHeard() === 'talks', bootloader.isUpdateOrdered, bootloader.flashFile]).toEqual([
    true,
    false,
    '',
  ])
})

// The first 400 characters end within a line, whose sum is then wrong: that is damage. Without the
// last twelve, the END line is gone but the others are right, so the image is just not complete.
// The name `..` is turned down before a file is looked for.
test.each([
  { what: 'missing', text: 'could not be read' },
  { what: 'empty', content: '', text: 'is empty' },
  { what: 'cut', content: image.slice(0, 400), text: 'is damaged' },
  { what: 'without its end', content: image.slice(0, -12), text: 'is not complete' },
  { what: 'another file', content: '<html>', text: 'is damaged' },
  { what: 'outside its folder', name: 'firmware/..', content: image, text: 'could not be read' },
  { what: 'not named', name: '', content: image, text: 'No firmware is named' },
])('an image that is $what leaves the device as it was', async ({ content, text, name }) => {
  const day = await dayWithImage(content)
  if (name !== undefined) firmware.UPDATE_FW = name
  toggleUpdateOrder()
  await day.time.passes(MINUTE)
  expect(told()).toContain(text)
  // The image is read before the erase, so a bad one must not cost the device a single byte.
  expect(day.device.setUp.program).toBeUndefined()
  expect(engineHeard()).toBe('talks')
})

test('a part that is never confirmed ends the flash, and the next one mends it', async () => {
  const day = await dayWithImage(image)
  bootloader.maxByteCount = 64
  let writes = 0
  // Only write packets are counted. The third is lost, so its question ends as silent and the
  // remaining two parts are not sent.
  day.device.air.trouble = (packet) => (packet[1] === FLASH_WRITE && ++writes === 3 ? 'lost' : undefined)
  toggleUpdateOrder()
  await day.time.passes(30 * SECOND)
  expect(told()).toContain('broke off')
  expect([writes, malfunctions.pluginProgramFail]).toEqual([3, true])

  toggleUpdateOrder()
  await day.time.passes(MINUTE)
  expect([programOf(day).length, malfunctions.pluginProgramFail, engineHeard() === 'talks']).toEqual([
    304,
    false,
    true,
  ])
})

test('a link that is lost during the flash is told, and the flash begins again with the next', async () => {
  const day = await dayWithImage(image)
  bootloader.maxByteCount = 8
  toggleUpdateOrder()
  // At 8 bytes a part there are 38 parts, and the pauses between them alone take more than 9
  // seconds. The link is therefore lost in the middle of the writing.
  await day.time.passes(8 * SECOND)
  expect(programOf(day).length).toBeGreaterThan(0)
  day.device.dropsLink()
  await day.time.passes(SECOND)
  expect(told()).toContain('begins again')
  await day.time.passes(2 * MINUTE)
  expect(told()).toBe('The engine device has its new firmware.')
  expect([programOf(day).length, engineHeard() === 'talks']).toEqual([304, true])
})

test('a device whose flash ended with the app is flashed at its next connection, and no other is', async () => {
  const day = await dayWithImage(image)
  const next = async () => {
    // The app has forgotten its order, as after a new start.
    Object.assign(bootloader, { isUpdateOrdered: false, flashFile: '', isErased: false })
    day.device.dropsLink()
    await day.time.passes(MINUTE)
  }
  bootloader.maxByteCount = 8
  toggleUpdateOrder()
  await day.time.passes(8 * SECOND)
  expect(programOf(day).length).toBeGreaterThan(0)
  await next()
  expect([programOf(day).length, engineHeard() === 'talks']).toEqual([304, true])
  // 17 is 0x11, the code of the erase command.
  const erased = () => day.device.commands.filter((command) => command === 'BOOT,17').length
  const before = erased()
  // The finished flash has cleared the stored note, so this connection must not erase again.
  await next()
  expect([erased(), engineHeard() === 'talks']).toEqual([before, true])
})
