// A driver changes truck and trailer at noon, and the carrier answers everything. Then the rows of his log are compared
// with what an officer reads on the screen, on paper and in the file.
import { md5 } from 'hash-wasm'
import { beforeAll, expect, test } from 'vitest'
import { pushPage } from '../../../src/core/screen/pages/pageStack.ts'
import { MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { todayMidnight } from '../../../src/core/time/clock.ts'
import { formatDate } from '../../../src/core/time/dateTexts.ts'
import { generateEldFileOneDay } from '../../../src/eldfile/generate.ts'
import { readDay } from '../../../src/elog/changeDay.ts'
import { openFuelStop } from '../../../src/inspection/fuel/fuelStop.ts'
import type { InspectionForm } from '../../../src/inspection/record/form.ts'
import { openUsInspection } from '../../../src/inspection/us/usInspection.ts'
import { addShippingDocument } from '../../../src/papers/shippingDocument.ts'
import { OFF_DUTY, ON_DUTY } from '../../../src/records/log/elogRow.ts'
import { recapOf } from '../../../src/roadside/view/dayRecord.ts'
import { simulatedDay } from '../../day.ts'
import { readEldFile } from '../../officer/readEldFile.ts'
import { type Day, printed, sentFile } from '../../officer/windows.ts'

// The first hash loads its module, and stepped time doesn't wait for that.
beforeAll(() => md5(''))

const TRUCKS = [41, 43]
const DEFECT = 'Mirrors, Rear Vision'

async function inspects({ driver, time }: Day, vehicle: Partial<InspectionForm>, defect = ''): Promise<void> {
  await pushPage('inspection')
  const page = openUsInspection({ inspTime: Date.now() })
  await time.settled()
  Object.assign(page.form, { trip: 2, postInspection: defect ? 1 : 0, comments: 'Looked at it' }, vehicle)
  for (const item of page.form.checkList) if (item.name === defect) item.ok = false
  page.shownOdometer.value ||= 88_000
  driver.answers('Yes')
  void page.exit()
  await time.passes(2 * MINUTE)
  page.close()
}

async function drives({ truck, time }: Day, paper: string): Promise<void> {
  truck.driveToNextStop()
  await time.passes(90 * MINUTE)
  await addShippingDocument(todayMidnight(), paper)
}

async function refuels({ time }: Day): Promise<void> {
  const pump = openFuelStop()
  Object.assign(pump.form, { gallons: '120.5', fuelCost: '480', fuelNotes: 'Pump 4' })
  void pump.exit()
  await time.passes(MINUTE)
}

async function works(): Promise<Day> {
  const day = await simulatedDay({ engineDevice: true })
  await day.time.passes(MINUTE)
  await day.driver.goes(ON_DUTY)
  await inspects(day, { assetType: 1 }, DEFECT)
  await inspects(day, { assetType: 2, trailerAssetName: 'Trailer 5302' })
  await drives(day, '4471')
  await refuels(day)
  await drives(day, '4472')
  day.truck.stopEngine()
  // The next truck has no engine device.
  day.device.leavesRange()
  await day.time.passes(20 * MINUTE)
  await inspects(day, { assetType: 1, inspectionID: TRUCKS[1] })
  await inspects(day, { assetType: 2, trailerAssetName: 'Trailer 4807' })
  await drives(day, '4473')
  await day.driver.goes(OFF_DUTY)
  await day.time.passes(60 * MINUTE)
  return day
}

async function oneDaysTrailers({ time }: Day): Promise<string> {
  const making = generateEldFileOneDay(todayMidnight())
  await time.passes(SECOND)
  const file = await making
  return readEldFile(file ? file.hosBlob : '').segments['ELD File Header Segment:'][2][2]
}

/** What the phone has stored of the day. */
async function logOf({ server }: Day) {
  const rows = await readDay(todayMidnight())
  const duties = rows.filter(({ status }) => status <= ON_DUTY)
  const milesIn = (truck: number) => {
    const read = duties.filter(({ assetid }) => assetid === truck).map(({ odometer }) => odometer ?? 0)
    return Math.max(...read) - Math.min(...read)
  }
  return {
    duties,
    miles: TRUCKS.map(milesIn),
    inspections: rows.filter(({ inspectionassetid }) => inspectionassetid),
    nameOf: (id: number | null) => server.holdings.assets.find(({ ID }) => ID === id)?.AN,
  }
}

type Log = Awaited<ReturnType<typeof logOf>>
const sum = (miles: number[]) => miles.reduce((all, driven) => all + driven)

async function seesAll({ inspections, miles, nameOf }: Log): Promise<void> {
  const view = await recapOf(todayMidnight())
  expect(view).toMatchObject({
    routeTractorName: 'Truck 207, Truck 118',
    routeTrailerName: 'Trailer 4807/Plate: T41 07W,Trailer 5302',
    RouteTrackingID: 'BOL 48213, 4471, 4472, 4473',
    eLogDist: sum(miles),
  })
  expect(
    view.Inspections.map((made) => [made.inspectionTime, made.AssetName, made.parseComment.trim()]),
  ).toEqual(
    inspections.map(({ inspectiontime, inspectionassetid, defects }) => [
      Number(inspectiontime),
      nameOf(inspectionassetid),
      Number(defects) ? DEFECT : 'None',
    ]),
  )
  expect(view.log.fuelItems).toHaveLength(1)
}

async function getsAllOnPaper(day: Day, { duties, inspections, miles, nameOf }: Log): Promise<void> {
  const paper = await printed(day)
  for (const { starttime, odometer, assetid } of duties) {
    const [above, ...rest] = paper.split(
      new RegExp(`^${formatDate(starttime, 'hh:mm AM')} .* ${odometer} `, 'm'),
    )
    expect([rest.length, above.match(/^Truck: .*$/gm)!.at(-1)]).toEqual([1, `Truck: ${nameOf(assetid)}`])
  }
  expect(paper).toContain(`Miles today: ${sum(miles)}`)
  const inspected = paper.match(/^Pre-T .*$/gm)!.map((line) => /(Truck|Trailer) \d+/.exec(line)?.[0])
  expect(inspected).toEqual(inspections.map(({ inspectionassetid }) => nameOf(inspectionassetid)))
}

async function isSentAll(day: Day, { duties, miles, nameOf }: Log): Promise<void> {
  const { segments, faults } = await sentFile(day)
  const trucks = segments['CMV List:']
  const vins = day.server.holdings.assets.filter(({ ID }) => TRUCKS.includes(ID)).map(({ VIN }) => VIN)
  expect([faults, trucks.map(([, , vin]) => vin)]).toEqual([[], vins])

  const events = segments['ELD Event List:'].filter(([, , , type]) => type === '1').slice(-duties.length)
  const truckOf = (event: string[]) => trucks[Number(event[12]) - 1][1]
  expect(events.map(truckOf)).toEqual(duties.map(({ assetid }) => nameOf(assetid)))
  expect(await oneDaysTrailers(day)).toBe('Trailer 4807 Trailer 5302')
  const last = trucks.map(([, name]) => events.findLast((event) => truckOf(event) === name)!)
  expect(last.map((event) => Number(event[7]))).toEqual(miles)
}

function isToldTheCarrier({ server }: Day, { duties, inspections }: Log): void {
  const { logs, received } = server.holdings
  const told = logs[server.driver('Dale').id].filter(
    ({ STARTTIME, DUTYSTATUS }) => STARTTIME >= todayMidnight() && DUTYSTATUS <= ON_DUTY,
  )
  expect(told.map(({ STARTTIME, ASSETID, ODOMETER }) => [STARTTIME, ASSETID, ODOMETER])).toEqual(
    duties.map(({ starttime, assetid, odometer }) => [starttime, assetid, odometer]),
  )
  // One more record tells of the fuel stop.
  expect(received.vehicleRecords).toHaveLength(inspections.length + 1)
}

test('two trucks, two trailers, a defect, a fuel stop and three papers', async () => {
  const day = await works()
  const log = await logOf(day)
  expect([log.inspections.length, log.miles.every((driven) => driven > 50)]).toEqual([4, true])
  await seesAll(log)
  await getsAllOnPaper(day, log)
  await isSentAll(day, log)
  isToldTheCarrier(day, log)
})
