import { expect, onTestFinished, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { setOdometers } from '../../config/lookups/routeOdometers.ts'
import { takeTruck } from '../../config/lookups/routeVehicle.ts'
import { storeSettings } from '../../config/settings.ts'
import { getPeopleID, setPeopleID } from '../../config/signIn.ts'
import { build, buildOf } from '../../core/build.ts'
import { modalButton, prompt } from '../../core/screen/prompts/prompt.ts'
import { DAY_UNIX, KM_CONV, MINUTE, SECOND } from '../../core/text/units.ts'
import { changeDay, NO_CHANGE } from '../../elog/changeDay.ts'
import { dutyRow } from '../../elog/rows/dutyRow.ts'
import { at, DAY } from '../../elog/testing/testLog.ts'
import { become, setCurrentDuty } from '../../recording/dutyChange.ts'
import { referenceLists } from '../../records/carrier/referenceLists.ts'
import { speedBroadcasting } from '../../records/engine/engineHeard.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { duty, IN_YARD_MOVE, NO_MOVE } from '../../records/log/duty.ts'
import { BY_DRIVER, DRIVING, type Duty, FUEL, OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'
import { column, liveLine, openWire, VIN } from '../testing/wire.ts'
import { routeSaveWished } from '../wishes.ts'

async function inTheCab(goes: Duty) {
  const day = await simulatedDay({ hasNewTruck: true })
  await day.driver.goes(goes)
  const wire = openWire()
  async function engine(seconds: number, values: Parameters<typeof liveLine>[0] = {}) {
    for (let second = 0; second < seconds; second++) {
      wire.says(liveLine(values))
      await day.time.passes(SECOND)
    }
  }
  return { ...day, engine }
}

const notes = async (words: string) => (await column('msg', 'eventlog')).filter((msg) => msg.includes(words))

test('an engine that stays off ends the driving, once and with its odometer; a stall does not', async () => {
  const { engine, driver, time } = await inTheCab(DRIVING)
  await engine(2)
  await time.passes(2 * MINUTE)
  await engine(5, { ignition: 0 })
  await engine(1)
  await engine(6, { ignition: 0 })
  expect(duty.currentDuty).toBe(DRIVING)

  await engine(30, { ignition: 0 })
  expect(await driver.log()).toMatch(/drive 7-7:02, on 7:02/)
  expect((await column<number>('odometer', 'elog WHERE status = 3')).at(-1)).toBe(100_000)
  expect(await notes('due to ignition off')).toHaveLength(1)
})

test('whoever chooses to drive while the engine is off is told why he is on duty', async () => {
  const { engine, phone } = await inTheCab(ON_DUTY)
  await engine(10, { ignition: 0 })
  await setCurrentDuty(DRIVING, { eventStatus: BY_DRIVER })
  await engine(2, { ignition: 0 })
  expect(duty.currentDuty).toBe(ON_DUTY)
  expect(phone.dialogs.toasts.at(-1)?.message).toContain('The engine is off')
})

test('the driver who is asked says no, is asked again after a while, and lets the question run out', async () => {
  const { engine } = await inTheCab(ON_DUTY)
  await storeSettings({ PROMPT_WHEN_DRIVING_BEGINS: 1 })
  await engine(3, { kmh: 20 })
  expect(prompt.shown).toMatchObject({
    modalTitle: 'MOTION DETECTED',
    modalMsg2: 'Moving to driving in 27 seconds.',
  })

  modalButton(2)
  await engine(5 * 60, { kmh: 20 })
  expect(prompt.shown).toBeUndefined()
  await engine(29, { kmh: 20 })
  expect(await notes('Driver rejected driving at 2026-06-10 07:00:03')).toHaveLength(1)
  expect([obdData, speedBroadcasting()]).toMatchObject([{ lastTruckSpeed: 0 }, false])

  await engine(4, { kmh: 20 })
  expect([obdData, speedBroadcasting()]).toMatchObject([{ lastTruckSpeed: 12 }, true])
  expect(prompt.shown).toBeUndefined()
})

test.each([
  ['stops', 0, 0],
  ['gets fast', 50, 31],
])('the question goes when the truck %s', async (_, kmh, lastTruckSpeed) => {
  const { engine } = await inTheCab(ON_DUTY)
  await storeSettings({ PROMPT_WHEN_DRIVING_BEGINS: 1 })
  await engine(6, { kmh: 20 })
  await engine(1, { kmh })
  expect([prompt.shown, obdData.lastTruckSpeed]).toEqual([undefined, lastTruckSpeed])
})

test("a route without odometers begins with the day's first reading, and the carrier hears of it", async () => {
  const { engine } = await inTheCab(ON_DUTY)
  const told: unknown[] = []
  onTestFinished(routeSaveWished.on(() => told.push(routeData.routeODStart)))
  expect(routeData.routeODStart).toBeNull()
  await engine(1)
  await engine(1, { km: 161_015.9 })
  expect(routeData).toMatchObject({ routeODStart: 100_000, routeODEnd: 100_050 })
  expect(told).toEqual([null, 100_000])
})

test("another truck's engine leaves the route's odometers alone", async () => {
  const { engine, server } = await inTheCab(ON_DUTY)
  const [{ ID: own }, { ID: other, VIN: vin }] = server.holdings.assets
  takeTruck(own)
  await engine(1, { vin })
  expect(routeData).toMatchObject({ routeODStart: null, routeODEnd: null })
  takeTruck(other)
  await engine(1, { vin })
  expect(routeData).toMatchObject({ routeODStart: 100_000, routeODEnd: 100_000 })
})

const DRIVES = `elog WHERE status = ${DRIVING}`

test('who drives on in another truck leaves the first one its miles in the log', async () => {
  const { engine, server, truck } = await inTheCab(DRIVING)
  const [{ ID: first }, { ID: second, VIN: vin }] = server.holdings.assets
  truck.drive()
  takeTruck(first)
  await engine(70, { kmh: 80 })
  takeTruck(second)
  await engine(130, { vin, km: 80_467, kmh: 80 })
  const [trucks, miles] = [await column('assetid', DRIVES), await column('odometer', DRIVES)]
  expect(trucks.slice(-2)).toEqual([first, second])
  expect(miles.slice(-2)).toEqual([100_000, 50_000])
})

const DUTIES = 'elog WHERE status <= 3 AND assetid = 41 AND logdate = (SELECT MAX(logdate) FROM elog)'

test('a truck that gets its device after a drive has had its odometer before it, too', async () => {
  const { engine, driver, truck, time } = await inTheCab(ON_DUTY)
  takeTruck(41)
  await driver.goes(DRIVING)
  truck.drive()
  await time.passes(10 * MINUTE)
  truck.brake()
  await driver.goes(ON_DUTY)
  const [begun, ended] = (await column<number>('odometer', DUTIES)).slice(-2)
  expect(ended - begun).toBeGreaterThan(5)
  await engine(2)
  const [from, to] = (await column<number>('odometer', DUTIES)).slice(-2)
  expect([to, to - from]).toEqual([100_000, ended - begun])
})

test.each([
  { who: 'he', counts: 50_002 },
  { who: 'a colleague', counts: 100_000 },
])(
  'a new dashboard leaves the log as it was read before, and counts $counts when $who drives',
  async (world) => {
    const { engine, driver, truck } = await inTheCab(ON_DUTY)
    takeTruck(41)
    await engine(2)
    await driver.goes(DRIVING)
    if (world.who === 'he') truck.drive()
    for (const miles of [100_000, 50_000, 50_001, 50_002])
      await engine(40, { km: Math.ceil(miles * KM_CONV), kmh: 80 })
    expect((await column<number>('odometer', DUTIES)).at(-1)).toBe(100_000)
    expect(routeData.routeODEnd).toBe(world.counts)
  },
)

test('a duty that is being stored while the engine is heard for the first time has its odometer, a fuel stop none', async () => {
  const { engine } = await inTheCab(ON_DUTY)
  takeTruck(41)
  setOdometers({ routeODStart: 1, routeODEnd: 21 })
  const span = { starttime: at('5'), endtime: at('6') }
  const stored = () => dutyRow({ status: ON_DUTY, ...span, city: '', state: '', assetid: 41 })
  const fuelStop = () => ({ ...stored(), status: FUEL, starttime: at('5:30'), odometer: null })
  void changeDay(DAY, () => ({ ...NO_CHANGE, inserts: [stored(), fuelStop()] }))
  await engine(2)
  const rows = `elog WHERE starttime IN (${at('5')}, ${at('5:30')})`
  expect(await column('odometer', rows)).toEqual([100_000, null])
})

test('where a colleague has driven his truck with the same phone by night, his day begins behind that', async () => {
  const { engine } = await inTheCab(ON_DUTY)
  takeTruck(41)
  const own = getPeopleID()
  setPeopleID(7)
  const told = { truck: 41, engine: VIN, miles: 100_000, at: Date.now() }
  setOdometers({ routeODStart: 99_938, routeODEnd: 100_000 }, told)
  setPeopleID(own)
  const span = { starttime: at('5'), endtime: at('6') }
  const night = dutyRow({ status: OFF_DUTY, ...span, city: '', state: '', assetid: 41, odometer: 99_938 })
  await changeDay(DAY, () => ({ ...NO_CHANGE, inserts: [night] }))
  await engine(2)
  expect(await column('odometer', `elog WHERE starttime = ${at('5')}`)).toEqual([100_000])
})

test.each([0, 5])(
  'the odometer of the truck before is no part of the one that he names, after %i miles without an engine',
  async (miles) => {
    const { engine } = await inTheCab(ON_DUTY)
    takeTruck(41)
    setOdometers({ routeODStart: 256_390, routeODEnd: 256_402 })
    const span = { starttime: at('5'), endtime: at('6') }
    const drive = dutyRow({ status: DRIVING, ...span, city: '', state: '', assetid: 41, odometer: 256_390 })
    await changeDay(DAY, () => ({ ...NO_CHANGE, inserts: [drive] }))
    setOdometers({ routeODStart: 0, routeODEnd: miles })
    await engine(2)
    expect(await column('odometer', `elog WHERE status = 2 AND starttime = ${at('5')}`)).toEqual([100_000])
    expect(routeData.routeODStart).toBe(100_000)
  },
)

test('a phone that has ridden away and back puts no duty behind the place where the truck has stood', async () => {
  const { engine, driver, time } = await inTheCab(ON_DUTY)
  takeTruck(41)
  await engine(2)
  await time.passes(10 * MINUTE)
  setOdometers({ routeODEnd: 100_009 })
  await driver.goes(OFF_DUTY)
  await time.passes(10 * MINUTE)
  setOdometers({ routeODEnd: 100_018 })
  await engine(2)
  expect((await column<number>('odometer', DUTIES)).at(-1)).toBe(100_000)
})

test('a ride in another car takes no mile from the drives before it', async () => {
  const { engine, driver, time } = await inTheCab(ON_DUTY)
  takeTruck(41)
  await engine(2)
  const ways = [10, 0, 5, 3, 0]
  for (const [place, miles] of ways.entries()) {
    await driver.goes(place % 2 === 0 && miles > 0 ? DRIVING : ON_DUTY)
    await time.passes(3 * MINUTE)
    setOdometers({ routeODEnd: routeData.routeODEnd! + miles })
  }
  await driver.goes(OFF_DUTY)
  await engine(2, { km: Math.ceil(100_015 * KM_CONV) })
  expect((await column<number>('odometer', DUTIES)).slice(-5)).toEqual([
    100_000, 100_010, 100_010, 100_015, 100_015,
  ])
})

test('a device that has lost its latest miles over night takes none from yesterday', async () => {
  const { engine, driver, time } = await inTheCab(ON_DUTY)
  takeTruck(41)
  await engine(2, { km: Math.ceil(100_015 * KM_CONV) })
  await driver.goes(OFF_DUTY)
  time.sleeps(DAY_UNIX)
  await time.passes(2 * MINUTE)
  await engine(2, { km: Math.ceil(100_010 * KM_CONV) })
  await engine(2, { km: Math.ceil(100_015 * KM_CONV) })
  const odometers = await column<number>('odometer', 'elog WHERE status <= 3 AND odometer > 0')
  expect(new Set(odometers)).toEqual(new Set([100_015]))
})

test('where others have driven his truck 2,000 miles in his days off, his day begins behind them', async () => {
  const { engine, driver, truck, time } = await inTheCab(ON_DUTY)
  takeTruck(41)
  await engine(2)
  await driver.goes(OFF_DUTY)
  time.sleeps(3 * DAY_UNIX)
  await time.passes(2 * MINUTE)
  await driver.goes(ON_DUTY)
  await time.passes(2 * MINUTE)
  truck.drive()
  await time.passes(MINUTE)
  for (const miles of [102_000, 102_001, 102_002]) {
    await engine(40, { km: Math.ceil(miles * KM_CONV), kmh: 80 })
  }
  expect((await column<number>('odometer', DUTIES)).slice(-2)).toEqual([102_000, 102_001])
})

test("the asset list's VIN stands in only until the engine has told its own", async () => {
  const { engine } = await inTheCab(ON_DUTY)
  const listed = '3AKJHHDR7JSJV5535'
  referenceLists.assetList = [{ ...referenceLists.assetList[0], ID: 7, VIN: listed, OVIN: '' }]
  Object.assign(routeData, { routeTractorID: 7, routeODStart: 100_000, routeODEnd: 100_000 })
  const saved: string[] = []
  // The first odometer is saved, too.
  onTestFinished(routeSaveWished.on(() => saved.at(-1) === obdData.lastVIN || saved.push(obdData.lastVIN)))

  for (const vin of ['-', '-', VIN, '', VIN.slice(1), VIN]) await engine(1, { vin })
  // The next link may lead to another truck.
  openWire()
  await engine(1, { vin: '' })
  expect(saved).toEqual([`-${listed}`, VIN, `-${listed}`])
})

test('in Canada a yard move ends with a no after an engine stop, or by its speed', async () => {
  const { engine } = await inTheCab(ON_DUTY)
  Object.assign(build, buildOf({ canadaSpecific: 1 }))
  await storeSettings({ HOME_COUNTRY: 1, MAX_YARD_MOVE_SPEED: 25 })
  await become({ move: IN_YARD_MOVE })
  await engine(1)
  await engine(8, { ignition: 0 })
  expect(prompt.shown?.modalMsg).toBe('Engine Power Off Detected. Do you want to continue in Yard Move?')
  modalButton(2)
  await engine(1)
  expect(duty.moveType).toBe(NO_MOVE)

  await become({ move: IN_YARD_MOVE })
  await engine(1, { kmh: 25 })
  expect(duty.moveType).toBe(IN_YARD_MOVE)
  await engine(1, { kmh: 26 })
  expect(duty.moveType).toBe(NO_MOVE)
  expect(await notes('> 25 km, Yard Move disabled')).toHaveLength(1)
})
