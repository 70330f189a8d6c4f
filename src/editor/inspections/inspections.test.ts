/*
 * Tests how inspections are dated, removed, replaced, added to past duties and resolved. The first
 * two tests check the time functions with plain numbers. The others run on a simulated day, mostly
 * prepared by afterInspection, which puts one inspection into yesterday's log and summary and then
 * shows that day. Log data, summaries and page stack are shared records, so the helpers that open
 * pages repeatedly first put the stack back to home and log.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { setOdometers } from '../../config/lookups/routeOdometers.ts'
import { takeTruck } from '../../config/lookups/routeVehicle.ts'
import { setConfigID } from '../../config/settings.ts'
import { pageStack, topPage } from '../../core/screen/pages/pageStack.ts'
import { tapped } from '../../core/screen/taps.ts'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { changeDay, NO_CHANGE } from '../../elog/changeDay.ts'
import { getTruckLogData, setCurrentLogDate } from '../../elog/day/shownDay.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import type { InspectionForm, InspectionOptions } from '../../inspection/record/form.ts'
import { openUsInspection } from '../../inspection/us/usInspection.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import {
  type DayInspection,
  eldSummaryObj,
  storeELDSummary,
  summaryOf,
} from '../../records/log/eldSummaryObj.ts'
import { OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import { lastPosition, setLastPosition } from '../../records/route/lastPosition.ts'
import { routeData } from '../../records/route/routeData.ts'
import { openPanel } from '../panels.ts'
import { dvirTime, resolutionTime } from './dvirTime.ts'
import { fieldMaintResolution, inspectionForLog, showInspectionDetails } from './inspections.ts'

/**
 * A made-up instant will do, since the results are compared only with sums built on it.
 */
const START = 9 * HOUR

// Here time is the expected distance from START. With inspections at 0 and one minute, the first
// moves the new one to one minute and the second to two. With 30 s listed before 0, the time is
// already at 90 s when 0 is met, which is earlier and changes nothing. One before the start, or
// exactly at the end, belongs to another duty.
test.each([
  { when: 'the duty has none', others: [], time: 0 },
  { when: 'two follow each other', others: [0, MINUTE], time: 2 * MINUTE },
  { when: 'the later one is listed first', others: [30 * SECOND, 0], time: 90 * SECOND },
  { when: 'they are of other duties', others: [-MINUTE, HOUR], time: 0 },
])('a new inspection has a time of its own: $when', ({ others, time }) => {
  const inspections = others.map((after) => ({ inspectionTime: START + after }))
  // The extra 20 ms must vanish from the result. If they stayed, an inspection exactly at START
  // would count as earlier than the duty and be passed over.
  expect(dvirTime({ startTime: START + 20, endTime: START + HOUR }, inspections)).toBe(START + time)
})

test('what is mended in two steps is told at two times', () => {
  const found = { inspectionTime: START }
  const first = resolutionTime(START, [found])
  // START + 10 s is free at first. Once that is taken, the function calls itself from there and
  // arrives at 20 s.
  expect([first, resolutionTime(START, [found, { inspectionTime: first }])]).toEqual([
    START + 10 * SECOND,
    START + 20 * SECOND,
  ])
})

/** Yesterday, Dale inspected Truck 118 in the morning and found two defects. The log shows that day. */
async function afterInspection() {
  const day = await simulatedDay()
  const yesterday = dayDelta(todayMidnight(), -1)
  const span = { starttime: yesterday, endtime: dayDelta(yesterday, 1) }
  const time = yesterday + 6 * HOUR
  const row = newRow({
    ...span,
    status: 6,
    inspectiontime: String(time),
    inspectionassetid: 41,
    defects: '2',
    odometer: 184_000,
  })
  // Every row of yesterday gives way to one duty of status 3 that spans the day, plus the
  // inspection, so the inspection has exactly one duty around it.
  await changeDay(
    yesterday,
    (rows) => ({ ...NO_CHANGE, deletes: rows, inserts: [newRow({ ...span, status: 3 }), row] }),
    { mayCutDriving: 'copy of the server' },
  )
  // Time, status and asset repeat those of the row, as the code under test has to find this entry
  // by means of the row.
  const entry = { InspTime: time, DutyStatus: 6, AssetID: 41, Comment: 'Brakes worn', Location: 'Tulsa, OK' }
  storeELDSummary(yesterday, { Inspections: [entry as DayInspection] })
  // The day has to be shown before its log is loaded, and inspection and duty are picked below
  // from what was loaded.
  await setCurrentLogDate(yesterday)
  await getTruckLogData()
  pageStack.pages = (['home', 'elogedit'] as const).map((name) => ({ name, options: {} }))

  const [inspection] = eLogData.elogInspItems
  const [duty] = eLogData.items
  /** What the driver taps in the panel, which he then confirms. */
  const taps = async (button: 'remove' | 'replace', answer: string) => {
    await showInspectionDetails(inspection, duty)
    // The answer is set before the button's function runs, because that function waits for the
    // confirmation.
    day.driver.answers(answer)
    await (openPanel.panel!.props as Record<typeof button, () => Promise<void>>)[button]()
  }
  // A function rather than a value, so each call reads log and summary afresh and shows whether
  // the two still agree.
  const found = () => ({
    log: eLogData.elogInspItems.map(({ odometer }) => odometer),
    summary: summaryOf(yesterday)?.Inspections.length,
  })
  // The pattern fits both "Removed" and "Replaced", so one query serves both tests.
  const notes = async () =>
    (await db.read<{ msg: string }>("SELECT msg FROM eventlog WHERE msg LIKE '%ed asset inspection%'")).map(
      ({ msg }) => msg,
    )
  return { ...day, yesterday, inspection, duty, taps, found, notes }
}

const optionsOfPage = () => pageStack.pages.at(-1)?.options as InspectionOptions

test('an inspection is removed from log and summary, once the driver is sure', async () => {
  const { taps, found, notes } = await afterInspection()
  await taps('remove', 'No')
  expect(found()).toEqual({ log: [184_000], summary: 1 })
  await taps('remove', 'Yes')
  expect(found()).toEqual({ log: [], summary: 0 })
  // The text gives the start of the row, which is midnight here, and not the 6:00 at which the
  // inspection was made.
  expect(await notes()).toEqual(['Removed asset inspection at 06/09/2026 00:00 for asset Tractor'])
})

test('who goes back from the new inspection keeps the old one, else the new one takes its place at once', async () => {
  const { driver, taps, time, found, notes, duty } = await afterInspection()
  // The discarded round comes first, because it must leave the old inspection in place for the
  // saved round to replace.
  for (const isSaved of [false, true]) {
    await taps('replace', 'Yes')
    const options = optionsOfPage()
    expect(options).toMatchObject({
      known: { status: 6, inspectionassetid: 41, odometer: 184_000, city: 'Tulsa' },
      dutyRow: { starttime: duty.startTime },
    })
    const page = openUsInspection(options)
    // It was the one after his trip.
    Object.assign(page.form, { trip: 3, postInspection: 0 })
    page.shownOdometer.value = 185_000
    driver.answers(isSaved ? 'Yes' : 'Discard')
    // Not awaited, so that the test can go on and let the simulated time pass.
    void (isSaved ? page.exit() : page.leave())
    await time.passes(8 * SECOND)
    expect(topPage()).toBe('elogedit')
    // One inspection remains in either round: a saved one stands in for the old one and is not
    // added beside it. The odometer tells which of the two it is.
    expect(found()).toEqual({ log: [isSaved ? 185_000 : 184_000], summary: 1 })
    page.close()
    // The note is written by a call that nobody awaits, so pending work has to finish before the
    // notes are counted.
    await time.settled()
    expect(await notes()).toHaveLength(isSaved ? 1 : 0)
  }
})

test('each inspection of a past duty has its own minute, also where the carrier’s summary of that day is missing', async () => {
  const { driver, duty, time, yesterday } = await afterInspection()
  const inspects = async (choices: Partial<InspectionForm>) => {
    pageStack.pages = (['home', 'elogedit'] as const).map((name) => ({ name, options: {} }))
    tapped.emit()
    await inspectionForLog(duty)
    const page = openUsInspection(optionsOfPage())
    Object.assign(page.form, { trip: 2, postInspection: 0, ...choices })
    page.shownOdometer.value = 185_000
    driver.answers('Yes')
    void page.exit()
    await time.passes(3 * MINUTE)
  }
  await inspects({ assetType: 1 })
  expect(summaryOf(yesterday)?.Inspections.at(-1)?.StartTime).toBe(duty.startTime)
  // Keeps only the first day's summary, so the second inspection has to find its time without one
  // for yesterday.
  eldSummaryObj.days.splice(1)
  await inspects({ assetType: 2, trailerAssetName: 'Trailer 5302' })
  const times = eLogData.elogInspItems.map(({ inspectionTime }) => (inspectionTime - yesterday) / MINUTE)
  // The duty began at midnight. The inspection at 6:00 moves the first new one to 6:01, and that
  // one moves the second to 6:02. They are sorted because the order of the items is not what is
  // tested.
  expect(times.toSorted((one, other) => one - other)).toEqual([6 * 60 + 1, 6 * 60 + 2])
  expect(await db.read('SELECT 1 FROM assetlog')).toEqual([])
})

test('a forgotten inspection of this morning has the truck, odometer and place of its duty, and leaves him in his present truck', async () => {
  const { driver, time } = await simulatedDay()
  const { lat } = lastPosition
  const works = async (truck: number, miles: number) => {
    takeTruck(truck)
    setOdometers({ routeODStart: miles, routeODEnd: miles })
    await driver.goes(ON_DUTY)
    await time.passes(HOUR)
    await driver.goes(OFF_DUTY)
    await time.passes(HOUR)
  }
  await works(41, 184_200)
  // A second duty in another truck makes the one in truck 41 a past duty. Its inspection must then
  // take truck, odometer and place from the duty and not from the present.
  await works(43, 300_000)
  await getTruckLogData()
  const duty = eLogData.items.find(({ assetid, status }) => assetid === 41 && status === ON_DUTY)!
  await inspectionForLog(duty)
  // Two degrees away from where he worked, so that an inspection dated back but placed at the
  // present position would fail below.
  setLastPosition({ lat: lat + 2 })
  const page = openUsInspection(optionsOfPage())
  Object.assign(page.form, { assetType: 1, trip: 2, postInspection: 0 })
  driver.answers('Yes')
  void page.exit()
  await time.passes(8 * SECOND)
  const [{ inspectionassetid, odometer, startTime, ...made }] = eLogData.elogInspItems
  expect([inspectionassetid, odometer, startTime, Number(made.lat)]).toEqual([
    ...[41, 184_200, duty.startTime, lat],
  ])
  expect(routeData.routeTractorID).toBe(43)
})

test('an inspection is opened for its duty, and its defects are resolved once; in Canada each time anew', async () => {
  const { inspection, duty, yesterday } = await afterInspection()
  await inspectionForLog(duty)
  expect([topPage(), optionsOfPage().inspTime]).toEqual(['inspection', yesterday + 6 * HOUR + MINUTE])

  const opens = async (resolution: string) => {
    // With the stack put back each time, "elogedit" on top means that no page was opened.
    pageStack.pages = (['home', 'elogedit'] as const).map((name) => ({ name, options: {} }))
    await fieldMaintResolution({ ...inspection, resolution }, duty)
    return topPage()
  }
  // The inspection has two defects. Without a resolution they may still be resolved, but "New
  // pads" settles them and the call does nothing.
  expect([await opens(''), await opens('New pads')]).toEqual(['fieldmaint', 'elogedit'])
  setConfigID('HOME_COUNTRY', 1)
  // In Canada the same resolution does not stand in the way of a further one.
  expect(await opens('New pads')).toBe('inspectionca')
  expect(optionsOfPage()).toMatchObject({
    mended: inspection.row,
    inspTime: yesterday + 6 * HOUR + 10 * SECOND,
  })
})
