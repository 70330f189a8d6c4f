/*
 * Gives answers of the carrier to `storeEldSummary`, some directly and some through
 * `getELDSummary` and a simulated carrier, and checks what then stands in `eldSummaryObj.days` and
 * `routeData`. The phone's own side comes from `correct`, from rows in `elog`, or from direct
 * writes to the summaries. `days` runs from the newest day back, so index 0 is yesterday where an
 * answer brings only that day. Where a call is awaited later, the lines in between happen while
 * its answer is under way, so their order matters.
 */
import { beforeEach, expect, test } from 'vitest'
import { openCarrier } from '../../../sim/carrier/carrier.ts'
import { driverPhone, signIn } from '../../../sim/carrier/driverPhone.ts'
import { steppedTime } from '../../../sim/time.ts'
import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { HOUR, SECOND } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { lockElog } from '../../elog/certification.ts'
import { type DayInspection, eldSummaryObj } from '../../records/log/eldSummaryObj.ts'
import { routeData } from '../../records/route/routeData.ts'
import { correct } from '../declared.ts'
import { noteSent } from '../words.ts'
import { getELDSummary, storeEldSummary } from './daySummaries.ts'

let carrier = openCarrier()

beforeEach(async () => {
  carrier = openCarrier()
  await driverPhone(carrier)
  signIn(carrier.driver('Dale'))
})

const plateOf = (day: number) => eldSummaryObj.days[day].RouteTractorLicense
const news = (plate: string) => ({
  ELDSUMMARY: [{ ROUTEDAY: String(todayMidnight()), TRACTORLICENSE: plate }],
})

test('the carrier knows today and the 14 days before it', async () => {
  await getELDSummary()
  const { days } = eldSummaryObj
  expect(days.map(({ RouteDay }) => RouteDay)).toEqual(
    days.map((_, back) => dayDelta(todayMidnight(), -back)),
  )
  // The check above measures the list against its own length, and an empty one would pass it. That
  // the days reach back to the 14th shows only here.
  expect(days[14]).toMatchObject({ RouteTractorID: 41, RouteTrailerID: [61], PeopleForAsset: [50211] })
})

const MADE_HERE = 126_140_768
/**
 * Marks the plate as sent without any upload, so the carrier's next change may win over it.
 */
const heard = (day: number, truckLicense: string) => noteSent([{ day, sent: { truckLicense } }])

test.each([
  { his: 'has not been sent', plate: 'own' },
  { his: 'has been sent, and the answer was lost', plate: 'new' },
])(
  'of a plate that both have changed stands the $plate one where the driver’s $his',
  async ({ his, plate }) => {
    const ROUTEDAY = dayDelta(todayMidnight(), -1)
    const tell = (TRACTORLICENSE: string, ROUTETRACKINGID = '') =>
      storeEldSummary({ ELDSUMMARY: [{ ROUTEDAY, TRACTORLICENSE, ROUTETRACKINGID }] })
    await tell('old')
    correct(ROUTEDAY, { truckLicense: 'own' })
    if (his !== 'has not been sent') await heard(ROUTEDAY, 'own')
    await tell('old')
    expect(plateOf(0)).toBe('own')
    // Told twice, because the first answer also changes which words of the driver are kept. The
    // second must not turn the outcome round. `BOL 7` comes through in both cases, as each fact is
    // weighed by itself.
    for (const _ of ['once', 'again']) await tell('new', 'BOL 7')
    expect([plateOf(0), eldSummaryObj.days[0].RouteTrackingID]).toEqual([plate, 'BOL 7'])
  },
)

test('a trailer that the carrier has taken off leaves no name behind', async () => {
  const tell = (TRAILERID: number[]) =>
    storeEldSummary({ ELDSUMMARY: [{ ROUTEDAY: todayMidnight(), TRAILERID }] })
  await tell([61])
  // Written straight into the summary and not through `correct`, so no word of the driver holds
  // the trailer there.
  Object.assign(eldSummaryObj.days[0], { RouteTrailerID: [MADE_HERE], LteTrailerNumber: 'Van 4' })
  // An id of 0 means no trailer, and has to end as an empty list, not as `[0]`.
  await tell([0])
  expect(eldSummaryObj.days[0]).toMatchObject({ RouteTrailerID: [], LteTrailerNumber: '' })
})

test('what the driver says while an answer is read is newer than anything in it', async () => {
  await storeEldSummary(news('old'))
  // Not awaited yet: `storeEldSummary` stops at its first reads, and the correction falls into
  // that gap. The words are looked up only after it.
  const taken = storeEldSummary(news('new'))
  correct(todayMidnight(), { truckLicense: 'own' })
  await taken
  expect(plateOf(0)).toBe('own')
})

test('what the driver certifies while the summaries are on their way stays certified', async () => {
  const yesterday = dayDelta(todayMidnight(), -1)
  await getELDSummary()
  expect(eldSummaryObj.days[1].CertDateTime).toBe(0)
  const asked = getELDSummary()
  // `joined` keeps the later of the two certification times, so a 0 in the answer can't undo this
  // one.
  await lockElog(yesterday)
  await asked
  expect(eldSummaryObj.days[1].CertDateTime).toBeGreaterThan(yesterday)
})

test('an inspection that the driver has deleted is gone, even while the server still lists it', async () => {
  const day = todayMidnight()
  const kept = { InspTime: day + HOUR, DutyStatus: 6, StartTime: day, AssetID: 41 }
  await db.write(
    'INSERT INTO elog (peopleid, logdate, status, starttime, inspectiontime, inspectionassetid) VALUES (?, ?, 6, ?, ?, 41)',
    [getPeopleID(), day, day, String(day + HOUR)],
  )
  // Only the first entry has a row in the log. The second differs from it by its start time alone,
  // and `null` has neither time nor kind, so it is dropped when the answer is read.
  const INSPECTIONS = [kept, { ...kept, StartTime: day + 1 }, null]
  await storeEldSummary({ ELDSUMMARY: [{ ROUTEDAY: day, INSPECTIONS }] })
  expect(eldSummaryObj.days[0].Inspections).toMatchObject([kept])
})

test('a new inspection stays in the summary until the server hears of it with the log', async () => {
  const day = todayMidnight()
  const own = { InspTime: day + HOUR, DutyStatus: 6, AssetID: 41, Comment: 'Horn is weak' } as DayInspection
  const answer = (INSPECTIONS: unknown[]) => storeEldSummary({ ELDSUMMARY: [{ ROUTEDAY: day, INSPECTIONS }] })
  await answer([])
  // The second entry has no row with its time in the log, so the next answer removes it. The first
  // stays, though the carrier doesn't name it.
  eldSummaryObj.days[0].Inspections = [own, { ...own, InspTime: day }]
  await db.write(
    `INSERT INTO elog (peopleid, logdate, status, starttime, inspectiontime, inspectionassetid, uploaded)
     VALUES (?, ?, 6, ?, ?, 41, 0)`,
    [getPeopleID(), day, day, String(day + HOUR)],
  )
  await answer([])
  expect(eldSummaryObj.days[0].Inspections).toEqual([own])
  // The full stop tells the two texts apart: where both sides have a comment, the carrier's is
  // taken.
  const known = { ...own, StartTime: day, Comment: 'Horn is weak.' }
  await answer([known])
  expect(eldSummaryObj.days[0].Inspections).toMatchObject([known])
})

test.each([
  { first: 'the log', inLog: 7002, inSummary: MADE_HERE, told: 7002 },
  { first: 'the summary', inLog: MADE_HERE, inSummary: 7002, told: MADE_HERE },
])(
  'a trailer that the carrier has just named keeps its defects, also where $first learns it first',
  async (ids) => {
    const day = todayMidnight()
    const own = { InspTime: day + HOUR, DutyStatus: 8, Comment: 'Hitch' } as DayInspection
    await storeEldSummary({ ELDSUMMARY: [{ ROUTEDAY: day }] })
    eldSummaryObj.days[0].Inspections = [{ ...own, AssetID: ids.inSummary }]
    // With this row, `inspectionsOf` reads `MADE_HERE` as 7002 in the log, the summary and the
    // answer alike. Without it, the entries wouldn't match, whichever side learned the new id
    // first.
    await db.write('INSERT INTO ownids (localid, ownid) VALUES (?, 7002)', [MADE_HERE])
    await db.write(
      'INSERT INTO elog (peopleid, logdate, status, starttime, inspectiontime, inspectionassetid) VALUES (?, ?, 8, ?, ?, ?)',
      [getPeopleID(), day, day, String(day + HOUR), ids.inLog],
    )
    // The empty comment must not displace the `Hitch` that only the phone has.
    const INSPECTIONS = [{ ...own, StartTime: day, Comment: '', AssetID: ids.told }]
    await storeEldSummary({ ELDSUMMARY: [{ ROUTEDAY: day, INSPECTIONS }] })
    expect(eldSummaryObj.days[0].Inspections).toMatchObject([{ AssetID: 7002, Comment: 'Hitch' }])
  },
)

test('a trailer that gets its id while an answer is read keeps its defects', async () => {
  const day = todayMidnight()
  const own = { InspTime: day + HOUR, DutyStatus: 8, AssetID: MADE_HERE, Comment: 'Hitch' } as DayInspection
  await storeEldSummary({ ELDSUMMARY: [{ ROUTEDAY: day }] })
  eldSummaryObj.days[0].Inspections = [own]
  await db.write(
    'INSERT INTO elog (peopleid, logdate, status, starttime, inspectiontime, inspectionassetid) VALUES (?, ?, 8, ?, ?, ?)',
    [getPeopleID(), day, day, String(day + HOUR), MADE_HERE],
  )
  const taken = storeEldSummary({
    ELDSUMMARY: [{ ROUTEDAY: day, INSPECTIONS: [{ ...own, StartTime: day, Comment: '' }] }],
  })
  // The entries now differ from those that `storeEldSummary` noted before its reads, so it leaves
  // the phone's own as they are. Matching them would fail: log and answer still have the old id,
  // and no row in `ownids` links it to 7002.
  eldSummaryObj.days[0].Inspections[0].AssetID = 7002
  await taken
  expect(eldSummaryObj.days[0].Inspections).toMatchObject([{ AssetID: 7002, Comment: 'Hitch' }])
})

// Only a reading above 0 replaces the 100 that the phone has. The end comes as the text `250.7`
// and is cut to 250. Yesterday's answer doesn't touch `routeData`, so there the end stays null.
test.each([
  { sent: 'a reading', back: 0, start: 120, becomes: [120, 250] },
  { sent: 'a reading of 0', back: 0, start: 0, becomes: [100, 250] },
  { sent: 'a reading below 0', back: 0, start: -1, becomes: [100, 250] },
  { sent: 'a reply from before midnight', back: 1, start: 20, becomes: [100, null] },
])("after $sent the day's odometers read $becomes", async ({ back, start, becomes }) => {
  Object.assign(routeData, { startOdometerAOBRD: 100 })
  const ROUTEDAY = dayDelta(todayMidnight(), -back)
  await storeEldSummary({ ELDSUMMARY: [{ ROUTEDAY, STARTODOMETERAOBRD: start, ENDODOMETERAOBRD: '250.7' }] })
  expect([routeData.startOdometerAOBRD, routeData.endOdometerAOBRD]).toEqual(becomes)
})

test('an answer from before midnight leaves what the phone knows of the new day', async () => {
  await storeEldSummary(news('new day'))
  // Today is later than the newest day in this answer, so its summary is kept in front of
  // yesterday's: two days in all.
  await storeEldSummary({ ELDSUMMARY: [{ ROUTEDAY: dayDelta(todayMidnight(), -1) }] })
  expect([eldSummaryObj.days.length, plateOf(0)]).toEqual([2, 'new day'])
})

test('who asks often gets the summaries once a minute, also after the clock was set back', async () => {
  const time = steppedTime('2026-06-12T10:00')
  async function isAnswered() {
    // Emptied first, so that any day found afterwards must come from a new answer.
    eldSummaryObj.days = []
    await getELDSummary({ checkLast: true })
    return eldSummaryObj.days.length > 0
  }
  await getELDSummary()
  await time.passes(59 * SECOND)
  expect(await isAnswered()).toBe(false)
  // Now 61 seconds after the first request. The refused one didn't count as asked, or only 2
  // seconds would have passed.
  await time.passes(2 * SECOND)
  expect(await isAnswered()).toBe(true)
  // The last request now lies about 61 minutes ahead. A plain difference would be negative, thus
  // less than a minute, and would block requests until the clock had caught up.
  time.is('2026-06-12T09:00')
  expect(await isAnswered()).toBe(true)
})
