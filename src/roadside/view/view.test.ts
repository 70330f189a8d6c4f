import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { setConfigID } from '../../config/settings.ts'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { rowsOf } from '../../elog/testing/testLog.ts'
import { eldSummaryObj, storeELDSummary } from '../../records/log/eldSummaryObj.ts'
import { recapOf } from './dayRecord.ts'
import { getOdometerItemMidOdom, odometerRange } from './odometers.ts'
import { openRecapPage } from './recapPage.ts'

/** The view as its page opens it, without a network. The shipping document of a day bears its date. */
async function inspection(from = '2026-06-10T07:00') {
  const opened = await simulatedDay({ from })
  opened.phone.network.switchTo('none')
  for (const { RouteDay } of eldSummaryObj.days)
    storeELDSummary(RouteDay, { RouteTrackingID: `BOL ${new Date(RouteDay).getUTCDate()}` })
  const view = openRecapPage()
  await opened.time.settled()
  return { ...opened, view }
}

test('a step after midnight brings the header of the day whose duties it shows', async () => {
  const { time, view } = await inspection('2026-06-10T23:50')
  const [today, yesterday] = [todayMidnight(), dayDelta(todayMidnight(), -1)]
  expect(view.record.value).toMatchObject({ day: today, RouteTrackingID: 'BOL 10' })

  await time.passes(15 * MINUTE)
  view.setPrevLogDate()
  await time.settled()
  expect(view.record.value).toMatchObject({ day: yesterday, RouteTrackingID: 'BOL 9' })
  view.close()
})

test('under Canadian rules the officer goes as far back as the summaries reach, and stays there', async () => {
  const { time, view } = await inspection()
  setConfigID('RULE_COUNTRY', 1)
  eldSummaryObj.days = eldSummaryObj.days.slice(0, 14)
  for (let tap = 0; tap < 20 && !view.recapLogIsBeginning.value; tap++) {
    view.setPrevLogDate()
    // A double tap is one step.
    view.setPrevLogDate()
    await time.passes(1.1 * SECOND)
  }
  expect(view.page.day).toBe(dayDelta(todayMidnight(), -13))
  expect(view.record.value).toMatchObject({ day: view.page.day, RouteTrackingID: 'BOL 28' })
  view.close()
})

const REPORT = `Pre-trip of Truck 118
Check List Items that Need Repair
Left mirror: <b>cracked</b>

Horn
Vehicle Condition Post Inspection
Satisfactory
`

test.each([
  { Defects: 2, Comment: REPORT, shown: 'Left mirror: <b>cracked</b>\nHorn' },
  { Defects: 0, Comment: REPORT, shown: 'None' },
  { Defects: 1, Comment: 'Horn\n', shown: 'None' },
])('of a report with $Defects defects the record lists $shown', async ({ Defects, Comment, shown }) => {
  // The clocks went back in the night.
  await simulatedDay({ from: '2026-11-01T15:00' })
  const day = todayMidnight()
  const made = { InspTime: day + 8 * HOUR, DutyStatus: 6, AssetID: 41, AssetType: 1, ODReading: null }
  storeELDSummary(day, { Inspections: [{ ...made, Defects, Comment, TrailerName: 'T 9', Location: '' }] })
  const { Inspections, routeTrailerName } = await recapOf(day)
  expect(Inspections).toMatchObject([{ parseComment: shown, Elapsed: 7 * HOUR, ODReadingDash: undefined }])
  expect(routeTrailerName).toContain('T 9')
})

test('a day without a summary has duties and an empty header', async () => {
  await simulatedDay()
  eldSummaryObj.days = []
  const record = await recapOf(todayMidnight())
  expect(record).toMatchObject({ LogID: 'Not Certified', routeTractorName: '', routeTruckLicense: '' })
  expect(record.log.items.length).toBeGreaterThan(0)
})

test.each([
  { read: [500_100, null, 500_000, 0, 500_200, 81_000], lowest: 500_000, highest: 500_200, listed: 3 },
  { read: [500_000, 500_100], lowest: 0, highest: 0, listed: 0 },
  { read: [], lowest: 0, highest: 0, listed: 0 },
])('of the odometers $read those of the day’s truck count', ({ read, listed, ...range }) => {
  const [row] = rowsOf('drive 6-7')
  const items = read.map((odometer) => ({ ...row, odometer }))
  const { midOdometer, ...found } = odometerRange(items)
  expect(found).toEqual(range)
  expect(items.filter((item) => getOdometerItemMidOdom(item, midOdometer))).toHaveLength(listed)
})
