import { expect, onTestFinished, test, vi } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { told } from '../../config/lookups/odometerReadings.ts'
import { setOdometers } from '../../config/lookups/routeOdometers.ts'
import { takeTruck } from '../../config/lookups/routeVehicle.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { changeDay, NO_CHANGE } from '../../elog/changeDay.ts'
import { doubtLogs } from '../../elog/joinedLog.ts'
import { DAY, row } from '../../elog/testing/testLog.ts'
import { recordAt, recordsOf, storeRecords } from '../../engine/upkeep/testing/records.ts'
import { routeSaveWished } from '../../engine/wishes.ts'
import { type ElogRow, OFF_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'
import { countAsLogged, learnOdometer } from './loggedOdometers.ts'

const HIS = 43

const logs = (days: Record<number, ElogRow[]>) =>
  Promise.all(
    Object.entries(days).map(([ago, rows]) => {
      const day = dayDelta(DAY, -Number(ago))
      const inserts = rows.map(({ rowid: _, ...told }) => told)
      return changeDay(day, (deletes) => ({ ...NO_CHANGE, deletes, inserts }), {
        evenCertified: true,
        mayCutDriving: 'copy of the server',
      })
    }),
  )

const daysAgo = (ago: number, text: string, odometer: number | null, assetid = HIS) =>
  row(text, { assetid, odometer }, dayDelta(DAY, -ago))

const FRIDAY = { 3: [daysAgo(3, 'off 0-24', 256_385)] }
const UNHEARD = { 3: [daysAgo(3, 'off 0-24', 21)] }

test('a phone that is new to his truck goes on from where he left it on Friday', async () => {
  const { time } = await simulatedDay()
  await logs(FRIDAY)
  takeTruck(HIS)
  await time.passes(5 * SECOND)
  expect([routeData.routeODStart, routeData.routeODEnd]).toEqual([256_385, 256_385])
})

type Case = {
  when: string
  log: Record<number, ElogRow[]>
  truck?: number
  knows?: number[]
  odometers: unknown[]
}

test.each<Case>([
  {
    when: 'he has driven his truck today',
    log: { ...FRIDAY, 0: [daysAgo(0, 'on 0-1', 256_390), daysAgo(0, 'off 1-7', 256_400)] },
    odometers: [256_390, 256_400],
  },
  {
    when: 'he has had another truck since',
    log: { ...FRIDAY, 0: [daysAgo(0, 'off 0-7', 256_400, 41)] },
    odometers: [256_385, 256_385],
  },
  {
    when: 'the last row lacks its odometer',
    log: { ...FRIDAY, 0: [daysAgo(0, 'off 0-7', null)] },
    odometers: [256_385, 256_385],
  },
  {
    when: 'a fuel stop tells another one',
    log: { ...FRIDAY, 0: [daysAgo(0, 'fuel 1-1', 256_400)] },
    odometers: [256_385, 256_385],
  },
  {
    when: 'the last one was mistyped',
    log: { 0: [daysAgo(0, 'on 0-1', 256_385), daysAgo(0, 'off 1-7', 2_563_850)] },
    odometers: [256_385, 256_385],
  },
  { when: 'the phone has counted from 0', log: FRIDAY, knows: [1, 12], odometers: [256_385, 256_385] },
  { when: 'no phone has heard its engine yet', log: UNHEARD, odometers: [21, 21] },
  { when: 'this phone has counted from 0, too', log: UNHEARD, knows: [1, 12], odometers: [1, 21] },
  { when: 'his day has begun', log: FRIDAY, knows: [256_300, 256_310], odometers: [256_300, 256_385] },
  {
    when: 'he has no truck',
    log: { 3: [daysAgo(3, 'off 0-24', 256_385, 0)] },
    truck: 0,
    odometers: [null, null],
  },
])('the log tells the odometers $odometers, when $when', async ({ log, truck = HIS, knows, odometers }) => {
  await simulatedDay()
  await logs({ 0: [], ...log })
  const [routeODStart, routeODEnd] = knows ?? [null, null]
  Object.assign(routeData, { routeTractorID: truck })
  setOdometers({ routeODStart, routeODEnd })
  await countAsLogged()
  expect([routeData.routeODStart, routeData.routeODEnd]).toEqual(odometers)
})

test('a log that may lack what he drove with another phone tells no odometer', async () => {
  await simulatedDay()
  await logs(FRIDAY)
  Object.assign(routeData, { routeTractorID: HIS, routeODStart: null, routeODEnd: null })
  await doubtLogs([getPeopleID()])
  await countAsLogged()
  expect(routeData.routeODStart).toBeNull()
})

const READ = recordsOf('5-5:02', { assetid: HIS, km: 412_642 })

test.each([
  { when: 'the carrier has the records of its engine', records: READ, miles: 256_404 },
  {
    when: 'they end with a misread one',
    records: [...READ, ...recordsOf('5:03', { assetid: HIS, km: 5 })],
    miles: 256_404,
  },
  {
    when: 'they are of another truck',
    records: recordsOf('5-5:02', { assetid: 41, km: 412_642 }),
    miles: 256_390,
  },
  { when: 'it hears the engine itself', records: READ, hears: HIS, miles: 256_390 },
])("a co-driver's phone counts $miles, when $when", async ({ records, hears, miles }) => {
  const { time } = await simulatedDay()
  Object.assign(routeData, { routeTractorID: HIS })
  setOdometers({ routeODStart: 256_385, routeODEnd: 256_390 })
  if (hears) Object.assign(told, { truck: hears, at: Date.now() })
  await storeRecords(records)
  void learnOdometer()
  await time.passes(5 * SECOND)
  expect(routeData.routeODEnd).toBe(miles)
})

test('what others drive once he is off duty is not in his odometer', async () => {
  const { driver, time } = await simulatedDay()
  Object.assign(routeData, { routeTractorID: HIS })
  setOdometers({ routeODStart: 256_385, routeODEnd: 256_390 })
  await driver.goes(OFF_DUTY)
  await time.passes(HOUR)
  await storeRecords([recordAt(Date.now() - MINUTE, { assetid: HIS, km: 412_642 })])
  void learnOdometer()
  await time.passes(5 * SECOND)
  expect(routeData.routeODEnd).toBe(256_390)
})

test('who still sleeps by his log as he rides home has left the truck where his co-driver parked it', async () => {
  const { driver, time } = await simulatedDay()
  Object.assign(routeData, { routeTractorID: HIS, routeCoDriverID: 7 })
  await driver.goes(SLEEPER)
  await time.passes(MINUTE)
  told.truck = HIS
  setOdometers({ routeODStart: 256_385, routeODEnd: 256_412 })
  await storeRecords(READ)
  await driver.goes(OFF_DUTY)
  await time.passes(5 * SECOND)
  expect(routeData.routeODEnd).toBe(256_404)
})

test.each([
  { knows: [1, 12], saves: 1 },
  { knows: [256_390, 256_390], saves: 0 },
])(
  "the carrier hears $saves times of the day's first odometer, where a co-driver's phone knew $knows",
  async (world) => {
    const { time } = await simulatedDay()
    await logs({ 0: [daysAgo(0, 'off 0-7', 256_390)] })
    Object.assign(routeData, { routeTractorID: HIS })
    const [routeODStart, routeODEnd] = world.knows
    setOdometers({ routeODStart, routeODEnd })
    await storeRecords(recordsOf('0:01', { assetid: HIS, km: 412_620 }))
    const saved = vi.fn()
    onTestFinished(routeSaveWished.on(saved))
    void learnOdometer()
    await time.passes(5 * SECOND)
    expect(saved).toHaveBeenCalledTimes(world.saves)
  },
)
