import { expect, onTestFinished, test, vi } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { setOdometers } from '../../config/lookups/routeOdometers.ts'
import { takeTruck } from '../../config/lookups/routeVehicle.ts'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { refused } from '../../platform/tried.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { DRIVING } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'
import { onDataProcessPT } from '../deviceText.ts'
import { column, openWire, VIN } from '../testing/wire.ts'
import { routeSaveWished } from '../wishes.ts'
import { beginPT30 } from './intake.ts'

async function linked() {
  const day = await simulatedDay({ hasNewTruck: true })
  const { line, written } = openWire()
  async function says(...records: string[]) {
    onDataProcessPT(line, records.map((text) => `${text}\r`).join(''))
    await day.time.settled()
  }
  return { ...day, written, says }
}

const driving = `$REV&N=9&D=20260610&T=120100&G=1,9,37.08,-94.51,96,,0.9&O=160934.4&V=97&H=5120.5&R=1250&v=${VIN}&E=PER`
const past = (event: string, number: number) =>
  `$REV&l=0&N=${number}&D=20260610&T=100000&G=1,9,37.08,-94.51,0,90,0.9&O=0.4&V=0&H=5000&R=0&E=${event}`

test('joined history records are stored once each and acknowledged each time, and say nothing of the engine now', async () => {
  const { says, written, time } = await linked()
  await says(driving, past('PER', 1), past('EN1', 2), past('EN1', 2))
  await time.passes(10 * SECOND)
  await says(past('PER', 1))

  expect(await column("pluginmfg || ' ' || iosixstr", 'periodic')).toEqual([
    '20 0,0,1,5000,37.08,-94.51,,,,,,,1',
  ])
  expect(await column("type || ' ' || transtime", 'enginetrans')).toEqual([`1 ${Date.UTC(2026, 5, 10, 10)}`])
  expect(written.join('').match(/\$SEV.*?\r/g)).toEqual(
    [1, 2, 2, 1].map((n) => `$SEV&S=0&N=${n}&D=20260610\r`),
  )
  expect(obdData).toMatchObject({ ignitionOn: true, lastTruckRpm: 1250 })
})

test('a history record of which a part was lost on the air is taken when the device sends it again', async () => {
  const { says, written } = await linked()
  const acknowledged = () => written.join('').match(/(?<=&N=)\d+/g)
  await says(driving)
  await says(
    ...['&O=0.4&V=0', '&D=20260610&T=100000', '&E=PER'].map((lost) => past('PER', 1).replace(lost, '')),
  )
  expect([await column('iosixstr', 'periodic'), acknowledged()]).toEqual([[], null])
  await says(past('PER', 1))
  expect(await column('iosixstr', 'periodic')).toHaveLength(1)

  // These are so on the device.
  const bare = [2, 3].map((number) => past('EN1', number).replace('&O=0.4', ''))
  await says(...bare, ...bare)
  expect(acknowledged()).toEqual(['1', '2', '3'])
})

test("a record isn't acknowledged before it is stored, nor taken for another truck's", async () => {
  const { says, written } = await linked()
  obdData.lastVIN = VIN
  const { transact } = db
  const disk = vi.spyOn(db, 'transact').mockImplementation(async (statements) => {
    const isRecord = statements.some(({ sql }) => sql.includes('INTO periodic'))
    return isRecord ? refused('failed', 'disk full') : transact(statements)
  })
  await says(past('PER', 1))
  expect(written).toEqual([])
  disk.mockRestore()
  await says(past('PER', 1))
  takeTruck(42)
  obdData.lastVIN = '1FUJHHDR8LLMA7124'
  await says(past('PER', 1))
  expect(await column('assetid', 'periodic')).toHaveLength(2)
})

test('while the device has no odometer from the engine, the last one stands', async () => {
  const { says } = await linked()
  await says(driving, ...Array<string>(3).fill(driving.replace('160934.4', '0')))
  expect([routeData.routeODEnd, obdData.lastTruckDistance]).toEqual([100_000, 100_000])
})

test('a record that only describes the device leaves a driving truck driving', async () => {
  const { says, written, time, driver } = await linked()
  await driver.goes(DRIVING)
  setOdometers({ routeODStart: 99_000 })
  let saves = 0
  onTestFinished(routeSaveWished.on(() => saves++))
  await says(driving)
  // No timer finds the device silent meanwhile.
  time.sleeps(MINUTE)
  await says(driving, '$RIF&S=0&P=PT30&M=L1,14&v=', '$RSV&S=0')
  await time.passes(2 * SECOND)

  expect(obdData).toMatchObject({
    lastTruckSpeed: 60,
    lastTruckDistance: 100_000,
    lastVIN: VIN,
    currEngineHours: 5120.5,
    pt30MainVersion: 'L1 14',
  })
  // For the VIN, and for the odometer with which his day begins.
  expect(saves).toBe(2)
  expect(written).toEqual(['$RSV&X=PE&Y=1\r', '$RSV&X=PN&Y=1\r', '$RIF\r'])
  expect(await column("pluginmfg || ' ' || iosixstr", 'periodic')).toEqual([
    '21 1250,97,160934,5120.5,37.08,-94.51,96,0,9,,0.9,1781092860,9',
  ])
  expect(engineLink.lastIoSixMsg).toBe(
    `2026-06-10 07:01:00,1,${VIN},1250,97,160934,5120.5,,,,06/10/2026,12:01:00,37.08,-94.51,96,0,9,,0.9,9,None`,
  )
})

test('a new link stores the next whole record, and none of which a part was lost on the air', async () => {
  const { says } = await linked()
  beginPT30()
  const cut = ['934.4&V=97&H=5120', 'O=160934.4&', '37.08,-94.51,'].map((lost) => driving.replace(lost, ''))
  await says(...cut)
  expect(await column('iosixstr', 'periodic')).toEqual([])
  await says(driving)
  expect(await column('iosixstr', 'periodic')).toHaveLength(1)
})

test("a minute's record is stored also in the hour after the phone's clock was set back by one", async () => {
  const { says, time } = await linked()
  await says(driving)
  time.sleeps(-HOUR)
  await says(driving)
  expect(await column('iosixstr', 'periodic')).toHaveLength(1)
})
