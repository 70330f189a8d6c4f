import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { isAlike } from '../../core/changes.ts'
import { GET_ELD_SUMMARY } from '../../core/commands.ts'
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

/** With `checkLast`, once a minute at most. Resolves when the summaries are there; with false when they can't come. */
export async function getELDSummary({ checkLast = false } = {}): Promise<boolean> {
  if (checkLast && timeSince(asked.lastGetELDSummary) < MINUTE) return false
  if (!checkConnection()) return false
  asked.lastGetELDSummary = Date.now()
  const reply = await request(GET_ELD_SUMMARY, {})
  return reply.ok && storeEldSummary(reply.value)
}

const SUMMARY_DAYS = 14

/** A phone that has come by too few of them asks again. */
export async function completeSummaries(): Promise<void> {
  if (eldSummaryObj.days.length < SUMMARY_DAYS) await getELDSummary({ checkLast: true })
}

/** Takes the day summaries of any reply that brings them, under what the driver has said since. False when they don't count. */
export async function storeEldSummary(reply: Reply): Promise<boolean> {
  if (!Array.isArray(reply.ELDSUMMARY)) return false
  const driver = getPeopleID()
  const told = reply.ELDSUMMARY.map((day) => toldSummary(objectOf(day), driver))
  const entriesOf = (day: number) => summaryOf(day)?.Inspections ?? []
  const before = JSON.stringify(told.map(({ RouteDay }) => entriesOf(RouteDay)))
  const [logged, named] = await Promise.all([loggedInspections(driver), byCarriersIDs(), readWords()])
  if (driver !== getPeopleID()) return false
  // Of two that crossed, nobody knows which is the newer one.
  if (crossedAnother(reply)) return getELDSummary()

  hearPresent()
  // An inspection that he has made while the log was read isn't in it.
  const isSame = before === JSON.stringify(told.map(({ RouteDay }) => entriesOf(RouteDay)))
  const heard = told.map((theirs) => ({
    ...joined(theirs, named(papersIn('summary', theirs) as Papers)),
    Inspections: isSame
      ? inspectionsOf(theirs, entriesOf(theirs.RouteDay), logged)
      : entriesOf(theirs.RouteDay),
  }))
  const corrected = heard.filter(isCorrection)
  // What left the server before midnight says nothing of the new day.
  const isLater = ({ RouteDay }: DaySummary) => RouteDay > told[0]?.RouteDay && RouteDay <= todayMidnight()
  eldSummaryObj.days = [...eldSummaryObj.days.filter(isLater), ...heard]
  summariesHeard.times++
  for (const day of corrected) declare(day.RouteDay, papersIn('summary', day))
  // The next run begins with the snapshot.
  if (corrected.length > 0) void storeJobState('forced')
  void db.transact(storedWords())
  if (told[0]?.RouteDay >= todayMidnight()) takeToday(heard[0])
  return true
}

function joined(theirs: DaySummary, told: Papers): DaySummary {
  const { RouteDay: day, CertDateTime } = theirs
  const [summary, words] = [summaryOf(day), wordsOn(day)]
  // A new run knows only what waits.
  const mine = summary ? papersOf(day) : { ...told, ...saidIn(words) }
  const { papers, words: left } = layOver(mine, told, words)
  // Of the present vehicle the job list has the last word.
  if (day !== routeData.RouteDate) keepWords(day, left)
  // The log tells whether it is certified, and the carrier may not have heard it.
  const certifiedAt = Math.max(CertDateTime, summary?.CertDateTime ?? 0)
  return { ...theirs, ...papersAs('summary', papers), CertDateTime: certifiedAt }
}

function isCorrection(now: DaySummary): boolean {
  const before = summaryOf(now.RouteDay)
  const isOver = now.RouteDay < todayMidnight()
  return isOver && before !== undefined && !isAlike(papersIn('summary', before), papersIn('summary', now))
}

/** Who and what is on the road now, the job list says. What the carrier lacks stays as it is. */
function takeToday(today: DaySummary): void {
  const isTold = (value: unknown) => (typeof value === 'number' ? value > 0 : !!value)
  const told = Object.entries(pick(papersIn('summary', today), IN_SUMMARY)).filter(([, value]) =>
    isTold(value),
  )
  Object.assign(routeData, papersAs('route', Object.fromEntries(told)))
  notePresent()
}
