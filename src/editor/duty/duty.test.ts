/*
 * Tests the correction of a duty's odometer, the choice of a duty by a held finger, and the
 * conditions under which the duty editor opens. Each test starts from a simulated phone whose
 * shown day is yesterday, with three duties: off 0-8, driving 8-10, off 10-24, all at 100,000
 * engine miles in the same truck. The tests then call the functions as a page would and look at
 * the stored rows, the event log, the page stack and the open dialogs. Where a function waits for
 * an answer on the screen, it is started without `await` and the simulated time is left to settle.
 */
import { beforeEach, expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { setDODAndEODForAssetID } from '../../config/lookups/assets.ts'
import { setOdometers } from '../../config/lookups/routeOdometers.ts'
import { setConfigID } from '../../config/settings.ts'
import { pageStack, popPage, topPage } from '../../core/screen/pages/pageStack.ts'
import { modalButton } from '../../core/screen/prompts/prompt.ts'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { lockElog } from '../../elog/certification.ts'
import { changeDay, readDay } from '../../elog/changeDay.ts'
import { setCurrentLogDate } from '../../elog/day/shownDay.ts'
import { planTo } from '../../elog/rows/dayRows.ts'
import { at, rowsOf } from '../../elog/testing/testLog.ts'
import { stopUpdateElog } from '../../recording/minute/minuteUpdate.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { storeELDSummary } from '../../records/log/eldSummaryObj.ts'
import { DRIVING, type ElogRow, OFF_DUTY } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'
import { openPanel } from '../panels.ts'
import { INK, signs } from '../testing/signs.ts'
import { openDutyOdometer } from './dutyOdometer.ts'
import { type DutyToEdit, editDutyStatus, editShownDuty, pressedDuty } from './editDuty.ts'
import { official } from './official.ts'

const [TRUCK, OTHER_TRUCK] = [41, 42]

let day: Awaited<ReturnType<typeof simulatedDay>>
let yesterday: number

beforeEach(async () => {
  day = await simulatedDay()
  yesterday = dayDelta(todayMidnight(), -1)
  const rows = rowsOf('off 0-8, drive 8-10, off 10-24', yesterday).map((row) => ({
    ...row,
    rowid: undefined,
    odometer: 100_000,
    assetid: TRUCK,
  }))
  await changeDay(yesterday, (stored) => planTo(stored, rows), { mayCutDriving: 'AOBRD day' })
  await setCurrentLogDate(yesterday)
})

const dutyAt = async (hour: string, status: number) =>
  (await readDay(yesterday)).find((row) => row.starttime === at(hour, yesterday) && row.status === status)!
/**
 * Finds only the notes of odometer corrections, by the word with which their text begins.
 */
const edits = () => db.read<{ msg: string }>("SELECT msg FROM eventlog WHERE msg LIKE 'Odometer %'")

/**
 * The status is given apart from the row, so that a test can ask for a pair of start and status
 * that isn't in the log.
 */
const odometerOf = ({ starttime, odometer, assetid }: ElogRow, status: typeof OFF_DUTY | typeof DRIVING) =>
  openDutyOdometer({ day: yesterday, startTime: starttime, status, odometer, assetid: assetid ?? 0 })

test('the driver reads and types the dashboard of the row’s own truck', async () => {
  // The dashboard of this truck stands 1,000 miles above the engine's count, so the stored 100,000
  // is shown as 101,000. The other truck has no difference; using its scale by mistake would show
  // 100,000.
  setDODAndEODForAssetID(TRUCK, { DOD: 101_000, EOD: 100_000 })
  setDODAndEODForAssetID(OTHER_TRUCK, { DOD: 0, EOD: 0 })
  const { dashBoardOdometer, saveDutyOdometer } = odometerOf(await dutyAt('8', DRIVING), DRIVING)
  expect(dashBoardOdometer.value).toBe(101_000)
  const unread = { ...(await dutyAt('8', DRIVING)), odometer: null }
  expect(odometerOf(unread, DRIVING).dashBoardOdometer.value).toBe(0)
  // The field still holds the 101,000 it opened with, so saving neither touches the row nor writes
  // a note.
  await saveDutyOdometer()
  expect([(await dutyAt('8', DRIVING)).odometer, await edits()]).toEqual([100_000, []])

  dashBoardOdometer.value = ''
  await saveDutyOdometer()
  expect([(await dutyAt('8', DRIVING)).odometer, await edits()]).toEqual([100_000, []])

  dashBoardOdometer.value = 101_500
  await saveDutyOdometer()
  // The typed 101,500 less the 1,000 of difference. `eventstatus` stays 0 because the driving is
  // still the device's record, and `uploaded` is 0 after the change.
  const driving = { odometer: 100_500, eventstatus: 0, driveodomedit: 1, uploaded: 0 }
  expect(await dutyAt('8', DRIVING)).toMatchObject(driving)
  expect(await edits()).toEqual([
    {
      msg: 'Odometer 101000 Miles changed to 101500 Miles at 06/09/2026 08:00 for Driving Status for 06/09/2026',
    },
  ])
})

test('an odometer in km is stored in miles, and its duty becomes the driver’s', async () => {
  setConfigID('METRIC', 1)
  const { dashBoardOdometer, saveDutyOdometer } = odometerOf(await dutyAt('10', OFF_DUTY), OFF_DUTY)
  dashBoardOdometer.value = 100
  await saveDutyOdometer()
  // 100 km are 62.1 miles, stored as 62. A duty other than driving gets the driver's `eventstatus`
  // instead of `driveodomedit`.
  expect(await dutyAt('10', OFF_DUTY)).toMatchObject({ odometer: 62, eventstatus: 1, driveodomedit: 0 })
})

test('an odometer whose row has gone meanwhile changes nothing, and the driver is told', async () => {
  // The row at 8 is driving, so no row matches a start at 8 with off duty, just as if it had been
  // changed since the panel opened.
  const { dashBoardOdometer, saveDutyOdometer } = odometerOf(await dutyAt('8', DRIVING), OFF_DUTY)
  dashBoardOdometer.value = 5
  // Not awaited: the save ends only when the message is answered, and the test looks at it while
  // it is open.
  void saveDutyOdometer()
  await day.time.settled()
  expect([day.phone.dialogs.open.at(-1)?.title, await edits()]).toEqual(['ODOMETER', []])
})

test('a held finger means the duty under it or the hole, and beside all of them the day in its own length', () => {
  const span = (from: string, to: string) => ({ startTime: at(from, yesterday), endTime: at(to, yesterday) })
  const pressedAt = (hour: number, duties: DutyToEdit[]) => pressedDuty(duties, yesterday, hour / 24)
  // 10.2 hours are rounded down to 10:00. There the driving ends and the rest begins, and the
  // later of the two is taken.
  expect(pressedAt(10.2, eLogData.items)).toMatchObject(span('10', '24'))
  // Leaves out the driving, so 8 to 10 is a hole. 8:00 is both the end of the night and the start
  // of the hole, and again the later one is taken.
  const [night, , noon] = eLogData.items
  expect([8, 9, 10].map((hour) => pressedAt(hour + 0.1, [night, noon]))).toMatchObject([
    span('8', '10'),
    span('8', '10'),
    span('10', '24'),
  ])
  // The clocks go forward on this day, so it has 23 hours, and with no duties the gap spans all of
  // them.
  const spring = dayDelta(Date.parse('2026-03-08T18:00Z'), 0)
  expect(pressedDuty([], spring, 0.5)).toEqual({ startTime: spring, endTime: spring + 23 * HOUR })
})

test('a refused edit keeps no later one from opening', async () => {
  const [, driving] = eLogData.items
  // A day with driving but no truck: the panel asks for the truck, and the editor stays closed.
  storeELDSummary(yesterday, { RouteTractorID: 0 })
  await editDutyStatus(driving)
  expect([openPanel.panel?.props, topPage()]).toMatchObject([{ wanted: { truck: true } }, 'home'])

  storeELDSummary(yesterday, { RouteTractorID: TRUCK })
  // The truck is known now, but this call falls within three seconds of the first and counts as a
  // second tap.
  await editDutyStatus(driving)
  expect(topPage()).toBe('home')
  await day.time.passes(3 * SECOND)
  storeELDSummary(yesterday, { RouteTractorID: TRUCK })
  await editDutyStatus(driving)
  expect(pageStack.pages.at(-1)).toMatchObject({
    name: 'editduty',
    options: { startTime: at('8', yesterday), endTime: at('10', yesterday) },
  })
})

test('a duty that runs is edited up to this minute, however old the list is', async () => {
  await setCurrentLogDate(todayMidnight())
  await day.time.passes(MINUTE)
  const resting = eLogData.items.at(-1)!
  // Without the update of each minute the list grows old: `resting` keeps its end while four
  // minutes pass. `editShownDuty` must bring the log up to date itself.
  stopUpdateElog()
  await day.time.passes(4 * MINUTE)
  expect(eLogData.items.at(-1)!.endTime).toBe(resting.endTime)
  await editShownDuty(resting)
  expect(pageStack.pages.at(-1)?.options).toMatchObject({
    startTime: resting.startTime,
    endTime: resting.endTime + 4 * MINUTE,
  })
})

test('on a day under the older rule the official signs once, and confirms each later edit', async () => {
  routeData.manifest[yesterday] = { ...routeData.manifest[yesterday], AllowDriveUpdate: 1 }
  storeELDSummary(yesterday, { RouteTractorID: TRUCK })
  // Starts an edit, presses the button with this number in the question that opens, and lets the
  // rest run. 1 is "Yes" and 2 is "No".
  const edit = async (answer: number) => {
    void editDutyStatus(eLogData.items[1])
    await day.time.settled()
    modalButton(answer)
    await day.time.settled()
  }
  await edit(2)
  expect([topPage(), official.base64Image]).toEqual(['home', ''])

  await day.time.passes(3 * SECOND)
  // No signature is stored yet, so "Yes" leads to the signature, and the editor opens only after
  // it.
  await edit(1)
  await signs()
  await day.time.settled()
  expect([topPage(), official.base64Image]).toEqual(['editduty', INK])

  await popPage()
  await day.time.passes(3 * SECOND)
  // Now the stored signature is shown for confirmation. "Yes" is enough, and nobody signs again.
  await edit(1)
  expect([topPage(), official.base64Image]).toEqual(['editduty', INK])
})

// Today's odometer follows only if it still equals the duty's old 100,000, the new value is lower,
// and the edit was stored. Each of the last three rows breaks one of these conditions.
test.each([
  { when: 'his truck stands there', stands: 100_000, typed: 99_500, goesTo: 99_500 },
  { when: 'his truck has gone on', stands: 100_020, typed: 99_500, goesTo: 100_020 },
  { when: 'he types a higher one', stands: 100_000, typed: 100_500, goesTo: 100_000 },
  { when: 'his day is certified', stands: 100_000, typed: 99_500, goesTo: 100_000, isCertified: true },
])("a corrected odometer leaves today's at $goesTo, when $when", async (world) => {
  const { stands, typed, goesTo, isCertified = false } = world
  // Equal values make dashboard and engine agree, so the typed numbers are also the stored ones.
  setDODAndEODForAssetID(TRUCK, { DOD: 0, EOD: 0 })
  setOdometers({ routeODStart: 99_000, routeODEnd: stands })
  if (isCertified) await lockElog(yesterday)
  const { dashBoardOdometer, saveDutyOdometer } = odometerOf(await dutyAt('8', DRIVING), DRIVING)
  dashBoardOdometer.value = typed
  void saveDutyOdometer()
  await day.time.settled()
  expect(routeData.routeODEnd).toBe(goesTo)
})
