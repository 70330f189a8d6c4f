import { expect, test, vi } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { getAssetNameFromID } from '../../config/lookups/assets.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { pageStack, popPage, topPage } from '../../core/screen/pages/pageStack.ts'
import { modalButton, prompt } from '../../core/screen/prompts/prompt.ts'
import { tapped } from '../../core/screen/taps.ts'
import { SECOND } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { signs } from '../../editor/testing/signs.ts'
import { checkElogLock, lockElog } from '../../elog/certification.ts'
import { changeDay, NO_CHANGE, readDay } from '../../elog/changeDay.ts'
import { APP_EVENT } from '../../elog/events/eldEvents.ts'
import { isDutyRow, planTo } from '../../elog/rows/dayRows.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import { rowsOf, textOf } from '../../elog/testing/testLog.ts'
import { saveInspection } from '../../inspection/record/saveInspection.ts'
import { openUsInspection } from '../../inspection/us/usInspection.ts'
import { saveCurrentDuty } from '../../recording/popup/dutyPopup.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { duty } from '../../records/log/duty.ts'
import { dutyPopup } from '../../records/log/dutyPopup.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { DRIVING, OFF_DUTY, ON_DUTY, TRUCK_PRE_TRIP } from '../../records/log/elogRow.ts'
import { unassignedDriving } from '../../records/log/unassignedDriving.ts'
import { routeData } from '../../records/route/routeData.ts'
import { openStartDay, vehicleToMend } from './startDay.ts'
import { startMyDay } from './startMyDay.ts'

const yesterday = () => dayDelta(todayMidnight(), -1)
const kindOf = async (text: string) =>
  (await db.read<{ eventtype: number }>('SELECT eventtype FROM eventlog WHERE msg = ?', [text]))[0]?.eventtype
const notes = async () =>
  (await db.read<{ msg: string }>('SELECT msg FROM eventlog ORDER BY rectime')).map(({ msg }) => msg)

/** Dale has slept at home. His truck's device can be heard, and a trailer hangs on it. */
async function morning({ log = 'off 0-24', document = '' } = {}) {
  const day = await simulatedDay()
  const rows = rowsOf(log, yesterday()).map((row) => ({ ...row, rowid: undefined }))
  await changeDay(yesterday(), (stored) => planTo(stored, rows), {
    mayCutDriving: 'AOBRD day',
    evenCertified: true,
  })
  // That is all of it, also at the carrier.
  const { logs } = day.server.holdings
  logs[getPeopleID()] = logs[getPeopleID()].filter(({ STARTTIME }) => STARTTIME < yesterday())
  await day.driver.goes(OFF_DUTY)
  Object.assign(routeData, { routeTrackingID: document })
  tapped.emit()
  await startMyDay()
  const wizard = openStartDay()
  await day.time.passes(4 * SECOND)
  const next = async () => {
    void wizard.nextStartDayStep()
    await day.time.passes(SECOND)
    return wizard.shownStep()
  }
  /** The page of an inspection closes. */
  const inspects = async (isSaved: 0 | 1) => {
    const { options } = pageStack.pages.at(-1)!
    await popPage()
    const done = options.doneInspection as (isSaved: 0 | 1) => void
    done(isSaved)
    await day.time.passes(SECOND)
    return wizard.shownStep()
  }
  const logOf = async (logDay: number) => textOf((await readDay(logDay)).filter(isDutyRow), logDay)
  return { ...day, wizard, next, inspects, logOf }
}

const inspectionOf = (truck: number) =>
  newRow({
    status: TRUCK_PRE_TRIP,
    starttime: Date.now(),
    endtime: Date.now(),
    inspectionassetid: truck,
  })

const agrees = () => modalButton(1)
const isNotReady = () => modalButton(2)

test('a driver is led from his bed to the road', async () => {
  const { next, inspects, wizard, driver, time, logOf } = await morning({ log: 'off 0-8, on 8-22' })
  expect([topPage(), duty.currentDuty]).toEqual(['startmyday', OFF_DUTY])

  await next()
  expect(prompt.shown?.modalMsg).toContain('24-hour period on 06-09-2026 are true')
  driver.answers('Certify')
  agrees()
  await time.passes(SECOND)
  await signs()
  await popPage()
  await time.passes(SECOND)
  expect([await checkElogLock(yesterday()), await logOf(yesterday())]).toEqual([
    true,
    'off 0-8, on 8-22, off 22-24',
  ])
  expect([wizard.shownStep(), eLogData.currentLogDate]).toEqual(['sd_choosevehicle', todayMidnight()])

  expect(await driver.log()).toMatch(/on 7-/)
  expect(await kindOf('Start My Day, Duty Status set to On Duty')).toBe(APP_EVENT)

  await next()
  expect(pageStack.pages.at(-1)).toMatchObject({ name: 'inspection', options: { truckOnlyPreTrip: true } })
  driver.answers('No')
  expect(await inspects(1)).toBe('sd_manifest')
  expect(await notes()).toContain('User chose to skip trailer inspection in Quick Setup')

  wizard.fieldOf('routeTrackingID')['onUpdate:modelValue']('BL-2207')
  expect([await next(), routeData.routeTrackingID]).toEqual(['sd_ready', 'BL-2207'])
  await next()
  expect(topPage()).not.toBe('startmyday')
})

test('what he has put off is asked again when he comes by once more, what he did is not', async () => {
  const { next, inspects, wizard, driver, time } = await morning({ document: 'BL-2207' })
  await next()
  isNotReady()
  await time.passes(SECOND)
  expect([wizard.shownStep(), eLogData.currentLogDate]).toEqual(['sd_choosevehicle', todayMidnight()])
  await next()
  driver.answers('No')
  expect(await inspects(0)).toBe('sd_ready')

  wizard.prevStartDayStep()
  expect(wizard.shownStep()).toBe('sd_choosevehicle')
  await next()
  driver.answers('No')
  expect(await inspects(1)).toBe('sd_ready')
  expect([wizard.isDone('inspection'), wizard.isDone('tinspection')]).toEqual([true, false])
  wizard.prevStartDayStep()
  driver.answers('No')
  expect(await next()).toBe('sd_ready')
  wizard.prevStartDayStep()
  wizard.prevStartDayStep()
  await next()
  expect(prompt.shown?.modalTitle).toBe('Certify Driver Record')
})

test('who says in the list that his trailer needs no inspection is not asked again on his way', async () => {
  const { next, inspects, wizard, driver, time } = await morning({ document: 'BL-2207' })
  driver.answers('No')
  await Promise.all([wizard.doStep('tinspection'), time.passes(SECOND)])
  await next()
  isNotReady()
  await time.passes(SECOND)
  await next()
  expect(await inspects(1)).toBe('sd_ready')
})

test('unidentified driving of more than a quarter of an hour comes before the signature', async () => {
  const { next, wizard, phone, driver, time } = await morning()
  const drive = { DRIVEDAY: yesterday(), isInLog: true, reviewed: 0, startTime: 0, endTime: 16 * 60 * SECOND }
  unassignedDriving.drives = [drive] as typeof unassignedDriving.drives
  await next()
  expect(phone.dialogs.open.at(-1)?.message).toMatch(/^You have unidentified driving time yesterday/)
  driver.answers('Ok')
  await time.passes(5 * SECOND)
  expect([topPage(), wizard.shownStep(), prompt.shown]).toEqual([
    'unassigneddriving',
    'startmyday',
    undefined,
  ])

  await popPage()
  unassignedDriving.drives = []
  await next()
  expect(prompt.shown?.modalTitle).toBe('Certify Driver Record')
})

test('who has certified and inspected comes to what is left without a tap', async () => {
  const { time, phone } = await simulatedDay()
  tabletPair.assetID = 41
  await lockElog(yesterday())
  await changeDay(todayMidnight(), () => ({ ...NO_CHANGE, inserts: [inspectionOf(41)] }))
  const wizard = openStartDay()
  await time.passes(2 * SECOND)
  expect(phone.dialogs.open.at(-1)?.message).toBe('Do you need to inspect your trailer?')
  phone.dialogs.answer('No')
  await time.settled()
  expect(wizard.shownStep()).toBe('sd_ready')
})

test('whoever takes another truck inspects that one, too', async () => {
  const { wizard, driver, time } = await morning()
  const inspection = { ...NO_CHANGE, inserts: [inspectionOf(routeData.routeTractorID)] }
  await changeDay(todayMidnight(), () => inspection)
  const [inspected, other] = [routeData.routeTractorID, 42]
  for (const [truck, isInspected] of [
    [other, false],
    [inspected, true],
  ] as const) {
    void wizard.selectTruck()
    await time.settled()
    driver.answers(getAssetNameFromID(truck))
    await time.settled()
    expect([routeData.routeTractorID, wizard.isDone('inspection')]).toEqual([truck, isInspected])
  }
})

test('nobody is told to set off whose truck must not be driven, until that is mended', async () => {
  const { time } = await simulatedDay()
  const inspects = async (postInspection: 0 | 2) => {
    const inspection = openUsInspection({ inspTime: Date.now(), truckOnlyPreTrip: true })
    const isStored = saveInspection({ ...inspection.filled(), postInspection })
    await time.passes(SECOND)
    expect(await isStored).toBe(true)
  }
  await inspects(2)
  expect(vehicleToMend()).toBe(routeData.routeTractorID)
  await inspects(0)
  expect(vehicleToMend()).toBe(0)
})

test('while a Canadian inspects his truck, the neighbour’s is not offered', async () => {
  const { time, cab } = await simulatedDay({ who: 'Étienne' })
  await lockElog(yesterday())
  cab.neighbourParks()
  const wizard = openStartDay()
  await time.passes(2 * SECOND)
  for (const page of ['sd_choosevehicle', 'inspectionca']) {
    void wizard.nextStartDayStep()
    await time.passes(2 * SECOND)
    expect([wizard.shownStep(), topPage()]).toContain(page)
  }
  await time.passes(10 * SECOND)
  expect(prompt.shown).toBeUndefined()
})

test('who has chosen his truck is not offered the one beside him', async () => {
  const { time, cab, driver } = await simulatedDay()
  cab.neighbourParks()
  const wizard = openStartDay()
  await time.passes(2 * SECOND)
  void wizard.selectTruck()
  await time.settled()
  driver.answers('Truck 207')
  await time.passes(10 * SECOND)
  expect([routeData.routeTractorID, prompt.shown]).toEqual([43, undefined])
})

test('yesterday without any log stays uncertified, and today is shown again', async () => {
  const { next, driver, time, wizard, phone } = await morning()
  await db.write('DELETE FROM elog WHERE logdate <= ?', [yesterday()])
  await next()
  agrees()
  await time.passes(SECOND)
  expect(phone.dialogs.open.at(-1)?.title).toBe('INCOMPLETE LOG')
  driver.answers('Close')
  await time.passes(SECOND)
  expect([await checkElogLock(yesterday()), wizard.isDone('sd_certify'), eLogData.currentLogDate]).toEqual([
    false,
    false,
    todayMidnight(),
  ])
  expect(wizard.shownStep()).toBe('sd_choosevehicle')
})

test('a bus driver fills in his manifest on its own page, and goes on when he closes it', async () => {
  const { time } = await simulatedDay({ edition: { passenger: 1 } })
  await lockElog(yesterday())
  Object.assign(routeData, { routeTrackingID: '' })
  const wizard = openStartDay()
  await time.passes(2 * SECOND)
  void wizard.nextStartDayStep()
  await time.passes(SECOND)
  expect(topPage()).toBe('routedetails')
  await popPage()
  await time.passes(SECOND)
  expect(topPage()).toBe('inspection')
})

test('a truck that drives off meanwhile keeps driving in the log', async () => {
  const day = await simulatedDay()
  await day.driver.goes(OFF_DUTY)
  const wizard = openStartDay()
  await day.time.passes(2 * SECOND)
  void wizard.nextStartDayStep()
  await day.driver.goes(DRIVING)
  await day.time.passes(5 * SECOND)
  expect(await day.driver.log()).toMatch(/drive [\d:]+-[\d:]+$/)
})

test("the day's first on-duty opens the wizard where the carrier wants it, a later one does not", async () => {
  const { driver, time } = await simulatedDay({ settings: { QuickStartOnDuty: 1 } })
  await driver.goes(OFF_DUTY)
  Object.assign(dutyPopup, { dutyChangeLocationCity: 'Joplin', dutyChangeLocationState: 'MO' })
  await saveCurrentDuty({ status: ON_DUTY })
  await time.settled()
  expect(topPage()).toBe('startmyday')
  await popPage()
  await time.passes(10 * 60 * SECOND)
  await driver.goes(OFF_DUTY)
  await saveCurrentDuty({ status: ON_DUTY })
  await time.settled()
  expect(topPage()).not.toBe('startmyday')
})

test('a certified day is over: it does not start again, and the driver is told', async () => {
  const { phone } = await simulatedDay()
  await lockElog(todayMidnight())
  void startMyDay()
  await vi.waitFor(() => expect(phone.dialogs.open.at(-1)?.title).toBe('LOG CERTIFIED'))
  expect(topPage()).not.toBe('startmyday')
})
