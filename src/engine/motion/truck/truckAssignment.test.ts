import { expect, test } from 'vitest'
import { openCarrier } from '../../../../sim/carrier/carrier.ts'
import { cabOf, newHandset, startApp } from '../../../../sim/restart/startApp.ts'
import { steppedTime } from '../../../../sim/time.ts'
import { MINUTE, SECOND } from '../../../core/text/units.ts'
import { timezoneList } from '../../../records/app/timezoneList.ts'
import { DRIVING, ON_DUTY } from '../../../records/log/elogRow.ts'
import { judgeTruck, type TruckFacts, type TruckVerdict } from './truckRule.ts'

const ROLLING: TruckFacts = {
  engineMph: 30,
  gpsMph: 30,
  isUnderWay: true,
  speedBroadcasting: true,
  routeTruck: 41,
  isHis: false,
  serial: 'A1',
  truckOfSerial: 42,
  truckOfVin: 43,
  companyHasFobs: true,
  mayPair: true,
  allowsUnpaired: false,
  assignsByVin: false,
  assignsFobs: false,
}
const BOTH = { allowsUnpaired: true, assignsByVin: true }
const ALONE = { serial: '', truckOfSerial: -1 }
const UNHEARD = { speedBroadcasting: false, engineMph: 0 }
const FIRST_FOB = { companyHasFobs: false, assignsFobs: true, truckOfSerial: -1 }

test.each<[string, Partial<TruckFacts>, TruckVerdict]>([
  ['the carrier wants no assignment', {}, {}],
  ['device and VIN differ', BOTH, { assign: { truck: 42, by: 'fob' } }],
  ['only the VIN is known', { ...BOTH, ...ALONE }, { assign: { truck: 43, by: 'VIN' } }],
  ['it rolls through the yard', { ...BOTH, ...ALONE, isUnderWay: false }, {}],
  ['the route has it already', { ...BOTH, routeTruck: 42 }, {}],
  ['one of them names the route’s', { ...BOTH, isHis: true }, {}],
  ['another’s device rides along unheard', UNHEARD, { isSearching: true, assign: { truck: 42, by: 'fob' } }],
  ['no device rides along', { ...UNHEARD, ...ALONE }, { isSearching: true }],
  ['no truck carries the device', FIRST_FOB, { isSearching: true, pair: 'A1' }],
  ['the route’s truck has another', { ...FIRST_FOB, mayPair: false }, { isSearching: true }],
])('the truck, when %s', (_, changes, verdict) => {
  expect(judgeTruck({ ...ROLLING, ...changes })).toEqual(verdict)
})

/** Dale is at work beside the truck with the id 41. His route and his log of the last days name the truck `named`. */
async function atWork({ named }: { named: number }) {
  const time = steppedTime('2026-06-10T07:00')
  const [carrier, handset] = [openCarrier(), newHandset()]
  const dale = carrier.driver('Dale')
  dale.truck = named
  for (const row of carrier.holdings.logs[dale.id]) row.ASSETID = named
  const app = await startApp(handset, carrier, { engineDevice: true })
  void app.signIn(dale)
  await time.passes(5 * SECOND)
  app.choosesZone(timezoneList[2])
  await time.passes(MINUTE)
  void app.setCurrentDuty(ON_DUTY)
  const { truck } = cabOf(carrier)
  truck.startEngine()
  await time.passes(2 * MINUTE)
  expect(app.routeData.routeTractorID).toBe(named)
  return { time, carrier, handset, dale, app, truck }
}

test('a new phone finds its truck on the first drive, and knows it after it was killed', async () => {
  const { time, carrier, handset, app, truck } = await atWork({ named: 0 })
  truck.drive()
  await time.passes(MINUTE)
  app.life.ends()
  truck.stopEngine()
  const next = await startApp(handset, carrier)
  await time.passes(MINUTE)
  expect(next.routeData).toMatchObject({ routeTractorID: 41, truckLicense: '63B 1KT' })
})

test('a drive belongs from its first minute to the truck that the app finds on the way', async () => {
  const { time, carrier, dale, truck } = await atWork({ named: 43 })
  const begun = Date.now()
  truck.drive()
  await time.passes(6 * MINUTE)
  const driven = carrier.holdings.logs[dale.id].filter(
    ({ DUTYSTATUS, ENDTIME }) => DUTYSTATUS === DRIVING && ENDTIME > begun,
  )
  expect(new Set(driven.map(({ ASSETID }) => ASSETID))).toEqual(new Set([41]))
})

test('so does the minute in which he has tapped Driving, though he was in his yard once more before he left it', async () => {
  const { time, carrier, dale, app, truck } = await atWork({ named: 43 })
  await time.passes(50 * SECOND)
  for (const status of [DRIVING, ON_DUTY, DRIVING] as const) {
    void app.setCurrentDuty(status)
    await time.passes(10 * SECOND)
  }
  truck.drive()
  await time.passes(6 * MINUTE)
  const driven = carrier.holdings.logs[dale.id].filter(
    ({ DUTYSTATUS, STARTTIME }) => DUTYSTATUS === DRIVING && STARTTIME > Date.now() - 10 * MINUTE,
  )
  expect(new Set(driven.map(({ ASSETID }) => ASSETID))).toEqual(new Set([41]))
})
