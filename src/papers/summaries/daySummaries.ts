import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { isAlike } from '../../core/changes.ts'
import { GET_ELD_SUMMARY } from '../../core/commands.ts'
import { allOf } from '../../core/lists.ts'
import { record } from '../../core/record.ts'
import { checkConnection } from '../../core/screen/connection.ts'
import { MINUTE } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import { type DaySummary, eldSummaryObj, summaryOf } from '../../records/log/eldSummaryObj.ts'
import { IN_SUMMARY, type Papers, papersAs, papersIn } from '../../records/route/papers.ts'
import { routeData } from '../../records/route/routeData.ts'
import { objectOf } from '../../server/fields.ts'
import { crossedAnother, type Reply, request, summariesHeard } from '../../server/request.ts'
import { declare, papersOf } from '../declared.ts'
import { hearPresent, notePresent } from '../present.ts'
import { byCarriersIDs } from '../vehicleIDs.ts'
import { keepWords, layOver, pick, readWords, saidIn, storedWords, wordsOn } from '../words.ts'
import { inspectionsOf, loggedInspections } from './inspectionsOf.ts'
import { toldSummary } from './toldSummary.ts'

const asked = record(() => ({ lastGetELDSummary: 0 }))

/** Asks the carrier for the day summaries; with `checkLast`, once a minute at most. False if none have come. */
export async function getELDSummary({ checkLast = false } = {}): Promise<boolean> {
  if (checkLast && timeSince(asked.lastGetELDSummary) < MINUTE) return false
  if (!checkConnection()) return false
  asked.lastGetELDSummary = Date.now()
  const reply = await request(GET_ELD_SUMMARY, {})
  return reply.ok && storeEldSummary(reply.value)
}

const SUMMARY_DAYS = 14

/** Asks again while the phone holds fewer than two weeks of them. */
export async function completeSummaries(): Promise<void> {
  if (eldSummaryObj.days.length < SUMMARY_DAYS) await getELDSummary({ checkLast: true })
}

/**
 * Takes the day summaries from any reply that has them, and lays what the driver has said since over them. False if none could be taken.
 */
export async function storeEldSummary(reply: Reply): Promise<boolean> {
  if (!Array.isArray(reply.ELDSUMMARY)) return false
  const driver = getPeopleID()
  const summaries = reply.ELDSUMMARY.map((day) => toldSummary(objectOf(day), driver))
  const entriesOf = (day: number) => summaryOf(day)?.Inspections ?? []
  const before = JSON.stringify(summaries.map(({ RouteDay }) => entriesOf(RouteDay)))
  const [logged, named] = await Promise.all([loggedInspections(driver), byCarriersIDs(), readWords()])
  if (driver !== getPeopleID()) return false
  // Another reply has brought summaries since this one was asked for. Nobody can tell which is newer, so the carrier is asked once more.
  if (crossedAnother(reply)) return getELDSummary()

  hearPresent()
  // If the driver has made an inspection while the log was being read, `logged` lacks it. Then the phone's own entries stay.
  const isSame = before === JSON.stringify(summaries.map(({ RouteDay }) => entriesOf(RouteDay)))
  const heard = summaries.map((theirs) => ({
    ...joined(theirs, named(papersIn('summary', theirs) as Papers)),
    Inspections: isSame
      ? inspectionsOf(theirs, entriesOf(theirs.RouteDay), logged)
      : entriesOf(theirs.RouteDay),
  }))
  const corrected = heard.filter(isCorrection)
  // A reply that left the server before midnight lacks the new day, so the phone's own summary of it stays.
  const isLater = ({ RouteDay }: DaySummary) =>
    RouteDay > summaries[0]?.RouteDay && RouteDay <= todayMidnight()
  eldSummaryObj.days = [...eldSummaryObj.days.filter(isLater), ...heard]
  summariesHeard.times++
  for (const day of corrected) declare(day.RouteDay, papersIn('summary', day))
  // The next run begins with the snapshot, so it must have these corrections.
  if (corrected.length > 0) void storeJobState('forced')
  void db.transact(storedWords())
  if (summaries[0]?.RouteDay >= todayMidnight()) takeToday(heard[0])
  return true
}

function joined(theirs: DaySummary, office: Papers): DaySummary {
  const { RouteDay: day, CertDateTime } = theirs
  const [summary, words] = [summaryOf(day), wordsOn(day)]
  // Without a summary, the phone knows of this day only what the driver has said.
  const mine = summary ? papersOf(day) : { ...office, ...saidIn(words) }
  const { papers, words: left } = layOver(mine, office, words)
  // For the present vehicle, it is the job list that tells which of the driver's changes still stand.
  if (day !== routeData.RouteDate) keepWords(day, left)
  // The driver may have certified the day, and the carrier not have heard it yet.
  const certifiedAt = Math.max(CertDateTime, summary?.CertDateTime ?? 0)
  const known = allOf(mine.trailers, summary?.PulledTrailers)
  // Where the office names another trailer for a past day, that is the only one.
  const isCorrected = day < todayMidnight() && papers.trailers.some((trailer) => !known.includes(trailer))
  return {
    ...theirs,
    ...papersAs('summary', papers),
    PulledTrailers: isCorrected ? [] : summary?.PulledTrailers,
    CertDateTime: certifiedAt,
  }
}

function isCorrection(now: DaySummary): boolean {
  const before = summaryOf(now.RouteDay)
  const isOver = now.RouteDay < todayMidnight()
  return isOver && before !== undefined && !isAlike(papersIn('summary', before), papersIn('summary', now))
}

/**
 * Of today's papers, only the odometers that the driver enters come with the summary: the job list tells the rest. What the carrier lacks
 * stays.
 */
function takeToday(today: DaySummary): void {
  const isTold = (value: unknown) => (typeof value === 'number' ? value > 0 : !!value)
  const entered = Object.entries(pick(papersIn('summary', today), IN_SUMMARY)).filter(([, value]) =>
    isTold(value),
  )
  Object.assign(routeData, papersAs('route', Object.fromEntries(entered)))
  notePresent()
}
