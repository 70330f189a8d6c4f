/*
 * Checks what the officer's view and its day records show, on a simulated phone. Some tests step
 * through days by way of `openRecapPage`, whose record follows the chosen day; the others put rows
 * or summaries into the phone's stores and call `recapOf` directly. Time is simulated as well, so
 * a test must let it pass or settle before it reads the record.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { CANADIAN_RULES } from '../../core/cycles.ts'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { eldSummaryObj, storeELDSummary } from '../../records/log/eldSummaryObj.ts'
import { hoursLeft } from '../../records/log/hoursLeft.ts'
import { recapOf } from './dayRecord.ts'
import { openRecapPage } from './recapPage.ts'

/** The view as its page opens it, without a network. The shipping document of a day bears its date. */
async function inspection(from = '2026-06-10T07:00') {
  const opened = await simulatedDay({ from })
  // Switched off only once the day is set up, so the view has to manage with what the phone holds.
  opened.phone.network.switchTo('none')
  for (const { RouteDay } of eldSummaryObj.days)
    storeELDSummary(RouteDay, { RouteTrackingID: `BOL ${new Date(RouteDay).getUTCDate()}` })
  const view = openRecapPage()
  // The page returns before its first record has been read; until then `record.value` is
  // undefined.
  await opened.time.settled()
  return { ...opened, view }
}

test('a step after midnight brings the header of the day whose duties it shows', async () => {
  const { time, view } = await inspection('2026-06-10T23:50')
  // Taken before midnight: `today` stays June 10 for the rest of the test.
  const [today, yesterday] = [todayMidnight(), dayDelta(todayMidnight(), -1)]
  expect(view.record.value).toMatchObject({ day: today, RouteTrackingID: 'BOL 10' })

  // From 23:50 to 00:05. The new day moves only `page.today`, while `page.day` stays on the 10th,
  // so one step back leads to the 9th and not to the 10th.
  await time.passes(15 * MINUTE)
  view.setPrevLogDate()
  await time.settled()
  expect(view.record.value).toMatchObject({ day: yesterday, RouteTrackingID: 'BOL 9' })
  // Ends the watchers and gives the header and the roadside flags back.
  view.close()
})

test('in Canada the officer goes back two weeks, also without the carrier’s summaries', async () => {
  const { time, view } = await inspection()
  hoursLeft.ruleCountry = CANADIAN_RULES
  // Days beyond these five have no summary, which is why the shipping document is empty at the
  // end.
  eldSummaryObj.days = eldSummaryObj.days.slice(0, 5)
  // Fourteen steps are expected; the limit of 20 ends the loop if the first day is never reported.
  for (let tap = 0; tap < 20 && !view.recapLogIsBeginning.value; tap++) {
    view.setPrevLogDate()
    // A double tap is one step.
    view.setPrevLogDate()
    // Longer than the second for which a step blocks the next one.
    await time.passes(1.1 * SECOND)
  }
  expect(view.page.day).toBe(dayDelta(todayMidnight(), -14))
  expect(view.record.value).toMatchObject({ day: view.page.day, RouteTrackingID: '' })
  view.close()
})

/**
 * Only the lines between the repair heading and the post-inspection heading are expected in the
 * record, without the blank one. The tags stay as plain text.
 */
const REPORT = `Pre-trip of Truck 118
Check List Items that Need Repair
Left mirror: <b>cracked</b>

Horn
Vehicle Condition Post Inspection
Satisfactory
`

// The report's items count only if there are defects. Without a repair heading, or without any
// comment, the number of defects is shown instead.
test.each([
  { defects: 2, Comment: REPORT, shown: 'Left mirror: <b>cracked</b>\nHorn' },
  { defects: 0, Comment: REPORT, shown: 'None' },
  { defects: 1, Comment: 'Horn\n', shown: '1' },
  { defects: 3, Comment: undefined, shown: '3' },
])('of an inspection with $defects defects the record lists $shown', async ({ defects, Comment, shown }) => {
  await simulatedDay()
  const day = todayMidnight()
  const InspTime = day + 6 * HOUR
  await db.write(
    `INSERT INTO elog (peopleid, logdate, status, starttime, endtime, inspectiontime, inspectionassetid, defects)
     VALUES (?, ?, 6, ?, ?, ?, 41, ?)`,
    [getPeopleID(), day, InspTime, InspTime + HOUR, String(InspTime), String(defects)],
  )
  const written = { InspTime, DutyStatus: 6, AssetID: 41, AssetType: 1, ODReading: null, Defects: defects }
  if (Comment)
    storeELDSummary(day, { Inspections: [{ ...written, Comment, TrailerName: 'Van 9', Location: '' }] })
  const { Inspections, routeTrailerName } = await recapOf(day)
  expect(Inspections).toMatchObject([
    { parseComment: shown, inspectionTime: InspTime, AssetName: 'Truck 118' },
  ])
  // The trailer is named only in the summary, which is stored only along with a comment.
  expect(routeTrailerName.includes('Van 9')).toBe(Boolean(Comment))
})

test('a day without a summary has the duties and their truck', async () => {
  await simulatedDay()
  eldSummaryObj.days = []
  const record = await recapOf(todayMidnight())
  expect(record).toMatchObject({
    LogID: 'Not Certified',
    routeTractorName: 'Truck 118',
    routeTruckLicense: '',
  })
  // The duties come from the log, so they remain when all summaries are gone.
  expect(record.log.items.length).toBeGreaterThan(0)
  // Nor is a day exempt of which nobody knows anything.
  expect(await recapOf(dayDelta(todayMidnight(), -40))).toMatchObject({
    exemption: 'No',
    eLogDist: 0,
    place: '',
  })
})
