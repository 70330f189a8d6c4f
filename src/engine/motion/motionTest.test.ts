import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { noteSilence } from '../../config/facts/silences.ts'
import { getAssetNameFromID } from '../../config/lookups/assets.ts'
import { storeSettings } from '../../config/settings.ts'
import { modalButton, prompt, raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { HOUR, KM_CONV, MINUTE, SECOND } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { readDay } from '../../elog/changeDay.ts'
import { getAuthority } from '../../elog/rows/authority.ts'
import { toggleMenu } from '../../home/menus/menus.ts'
import { getBackgroundPoint } from '../../location/tracker.ts'
import type { Fix } from '../../platform/senses/position.ts'
import { menus } from '../../records/app/menus.ts'
import { duty } from '../../records/log/duty.ts'
import { BY_DRIVER, DRIVING, OFF_DUTY, ON_DUTY, RECORDED } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'
import { loadMobileSettings } from '../../server/mobileSettings.ts'
import { whyNotNow } from './motionGate.ts'

const drivingRow = async () => (await readDay(todayMidnight())).find(({ status }) => status === DRIVING)
const notes = async () => (await db.read<{ msg: string }>('SELECT msg FROM eventlog')).map(({ msg }) => msg)

/** On duty at 7, and on the road from 7:02 to 7:05. */
async function onTheRoad(options: Parameters<typeof simulatedDay>[0]) {
  const day = await simulatedDay(options)
  await day.driver.goes(ON_DUTY)
  day.truck.startEngine()
  await day.time.passes(2 * MINUTE)
  const atStart = { ...day.truck.state }
  day.truck.drive()
  await day.time.passes(3 * MINUTE)
  return { ...day, atStart }
}

test('the engine drives the log', async () => {
  const { driver, truck, time, phone, atStart } = await onTheRoad({ engineDevice: true })
  expect(await driver.log()).toBe('off 0-7, on 7-7:02, drive 7:02-7:06')
  const row = await drivingRow()
  expect(row?.eventstatus).toBe(RECORDED)
  expect(Math.abs(Number(row?.odometer) - atStart.odometerKm / KM_CONV)).toBeLessThan(1.5)
  expect(getAssetNameFromID(routeData.routeTractorID)).toContain('118')

  toggleMenu('side')
  expect(menus.open).toBeUndefined()
  expect(phone.dialogs.open.map(({ title }) => title)).toEqual(['VEHICLE IN MOTION'])

  truck.brake()
  await time.passes(6 * MINUTE)
  expect(duty.currentDuty).toBe(DRIVING)
  toggleMenu('side')
  expect(menus.open).toBe('side')
  await time.passes(90 * SECOND)
  expect(await driver.log()).toBe('off 0-7, on 7-7:02, drive 7:02-7:11, on 7:11-7:13')
  expect(await notes()).toContain('Duty set to On-Duty after 6 minutes of no motion')

  // The engine hours come with the records that the device has stored.
  await time.passes(20 * MINUTE)
  const { engineHours } = getAuthority((await drivingRow())!.authority)
  expect(Math.abs(Number(engineHours) - atStart.engineHours)).toBeLessThan(0.15)
})

test('slow driving is recorded as soon as the carrier has made an ELD of an AOBRD', async () => {
  const { driver, truck, time, server } = await simulatedDay({
    engineDevice: true,
    settings: { AllowDriveUpdate: 1 },
  })
  await loadMobileSettings({ force: true })
  await driver.goes(ON_DUTY)
  truck.startEngine()
  truck.driveAt(16)
  await time.passes(10 * MINUTE)
  expect(duty.currentDuty).toBe(ON_DUTY)

  server.holdings.settings.AllowDriveUpdate = 0
  await loadMobileSettings({ force: true })
  await time.passes(2 * MINUTE)
  expect(duty.currentDuty).toBe(DRIVING)
})

test('without a device the phone tells that the truck drives, and the driver may correct that', async () => {
  const { truck, time } = await onTheRoad({})
  expect((await drivingRow())?.eventstatus).toBe(BY_DRIVER)
  truck.brake()
  await time.passes(13 * MINUTE)
  expect(duty.currentDuty).toBe(ON_DUTY)
})

test('who arrives in his own car, and taps On Duty at once, has driven nothing', async () => {
  const { driver, truck: car, time, phone } = await simulatedDay({})
  // While he rests, his phone tells its place only now and then.
  const { moveTo } = phone.position
  phone.position.moveTo = (fix) => fix.at % (20 * SECOND) < SECOND && moveTo(fix)
  car.drive()
  await time.passes(5 * MINUTE)
  car.brake()
  await time.passes(30 * SECOND)
  // As the duty pop-up does.
  await getBackgroundPoint()
  await driver.goes(ON_DUTY)
  await time.passes(4 * MINUTE)
  expect(await driver.log()).toMatch(/^off 0-7:05, on 7:05-7:\d+$/)
})

test('without a device driving ends in time, also where the last position came from a rolling truck', async () => {
  const { truck, phone, time } = await onTheRoad({})
  truck.brake()
  await time.passes(5 * SECOND)
  phone.position.moveTo = () => undefined
  const { current } = phone.position
  phone.position.current = async (wish) => {
    const found = await current(wish)
    return found.ok ? { ok: true, value: { ...found.value, speedMetersPerSecond: 0 } } : found
  }
  await time.passes(9 * MINUTE)
  expect(duty.currentDuty).toBe(ON_DUTY)
})

test('an engine that tells its device nothing leaves the word to the phone', async () => {
  const { device, driver, truck, time } = await simulatedDay({ engineDevice: true })
  device.setUp.hearsEngine = false
  await driver.goes(ON_DUTY)
  truck.startEngine()
  await time.passes(2 * MINUTE)
  truck.drive()
  await time.passes(10 * MINUTE)
  expect(await driver.log()).toMatch(/^off 0-7, on 7-7:0[23], drive\* 7:0[23]-7:1\d$/)
  truck.brake()
  await time.passes(13 * MINUTE)
  expect(duty.currentDuty).toBe(ON_DUTY)
})

test.each(['IOSiX', 'OBD-II', 'J1939'] as const)(
  'a truck that a mechanic drives away from him with its %s is no driving of his, and bars no tap',
  async (engineDevice) => {
    const { device, driver, truck, phone, time } = await simulatedDay({ engineDevice })
    truck.startEngine()
    await driver.goes(ON_DUTY)
    await time.passes(2 * MINUTE)
    const { moveTo } = phone.position
    const { lat, lon } = truck.state.spot
    phone.position.moveTo = (fix) => moveTo({ ...fix, lat, lon, speedMetersPerSecond: 0 })
    truck.drive()
    for (let minute = 0; minute < 8; minute++) {
      await time.passes(MINUTE)
      expect([duty.currentDuty, whyNotNow()]).toEqual([ON_DUTY, undefined])
      device.leavesRange()
    }
  },
)

test.each<[string, (fix: Fix, parked: Fix) => Fix]>([
  ['tells a speed of 0 on the whole drive', (fix) => ({ ...fix, speedMetersPerSecond: 0 })],
  ['tells no speed', ({ speedMetersPerSecond: _, ...fix }) => fix],
  ['tells its last place again and again', (_, parked) => ({ ...parked, speedMetersPerSecond: 0 })],
])('driving begins by the engine, also where the phone %s', async (_, told) => {
  const { driver, truck, phone, time } = await simulatedDay({ engineDevice: true })
  await driver.goes(ON_DUTY)
  await time.passes(2 * MINUTE)
  const { current, moveTo } = phone.position
  const parked = await current({ timeoutMs: SECOND, oldestMs: 0, highAccuracy: true })
  if (!parked.ok) return expect.unreachable()
  phone.position.moveTo = (fix) => moveTo(told(fix, parked.value))
  phone.position.current = async (wish) => {
    const found = await current(wish)
    return found.ok ? { ok: true, value: told(found.value, parked.value) } : found
  }
  truck.drive()
  await time.passes(MINUTE)
  expect(duty.currentDuty).toBe(DRIVING)
})

test('what the app has to tell on the road waits until the truck stands', async () => {
  const { truck, time } = await onTheRoad({ engineDevice: true })
  const told = raisePrompt({ title: 'STOP NOT ADDED', buttons: ['Ok'] })
  await time.passes(MINUTE)
  expect(prompt.shown).toBeUndefined()
  truck.brake()
  await time.passes(MINUTE)
  expect(prompt.shown?.modalTitle).toBe('STOP NOT ADDED')
  truck.drive()
  await time.passes(MINUTE)
  expect(prompt.shown).toBeUndefined()
  truck.brake()
  await time.passes(MINUTE)
  modalButton(1)
  expect((await told.answer).button).toBe(1)
})

test('a resting driver whose phone rides off is linked, and drives, within two minutes', async () => {
  const { driver, truck, device, phone, time } = await simulatedDay({ engineDevice: 'OBD-II' })
  await driver.goes(OFF_DUTY)
  device.leavesRange()
  phone.lifeCycle.pause()
  await time.passes(65 * MINUTE)
  device.comesInRange()
  truck.drive()
  await time.passes(5 * MINUTE)
  expect(duty.currentDuty).toBe(DRIVING)
})

test.each([
  { hours: 2, engineDevice: false, drives: true },
  { hours: 14, engineDevice: true, drives: true },
  { hours: 14, engineDevice: false, drives: false },
])(
  'back at speed, $hours hours after his last word at work, he drives: $drives (device: $engineDevice)',
  async ({ hours, engineDevice, drives }) => {
    const { truck, time } = await simulatedDay({ engineDevice })
    await time.passes(2 * MINUTE)
    noteSilence({ from: Date.now() - hours * HOUR, until: Date.now(), hasDriven: false })
    duty.chosenDuty = ON_DUTY
    truck.drive()
    await time.passes(5 * MINUTE)
    expect(duty.currentDuty === DRIVING).toBe(drives)
  },
)

test('a link that breaks at full speed neither ends the driving, also not at a short halt, nor keeps it for ever', async () => {
  const { driver, truck, device, time } = await onTheRoad({ engineDevice: true })
  device.unplug()
  await time.passes(5 * MINUTE)
  truck.brake()
  await time.passes(2 * MINUTE)
  truck.drive()
  await time.passes(10 * MINUTE)
  expect(await driver.log()).toMatch(/^off 0-7, on 7-7:02, drive 7:02-7:\d+$/)
  truck.brake()
  await time.passes(13 * MINUTE)
  expect(duty.currentDuty).toBe(ON_DUTY)
})

test('asked after five minutes, "Yes" gives six more and "No" ends the driving', async () => {
  const { truck, time } = await onTheRoad({ engineDevice: true })
  await storeSettings({ PROMPT_TO_CONTINUE_DRIVING: 1 })
  truck.brake()
  await time.passes(6 * MINUTE)
  expect(prompt.shown?.modalTitle).toBe('STILL DRIVING')
  modalButton(1)
  await time.passes(5 * MINUTE + 30 * SECOND)
  expect(duty.currentDuty).toBe(DRIVING)
  modalButton(2)
  await time.passes(SECOND)
  expect(duty.currentDuty).toBe(ON_DUTY)
  expect(await notes()).toContain('Duty set to On-Duty by driver after 5 minutes of no motion')
})
