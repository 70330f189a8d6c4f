import { setOdometers } from '../../config/lookups/routeOdometers.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { isAlike, joinFields, type Side } from '../../core/changes.ts'
import { GET_ELD_SUMMARY } from '../../core/commands.ts'
import { record } from '../../core/record.ts'
import { checkConnection } from '../../core/screen/connection.ts'
import { signal } from '../../core/signal.ts'
import { MINUTE } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import {
  agreedSummaries,
  type DaySummary,
  DECLARED,
  type Declared,
  eldSummaryObj,
} from '../../records/log/eldSummaryObj.ts'
import { objectOf } from '../fields.ts'
import { isOvertaken, type Reply, request } from '../request.ts'
import { inspectionsOf, loggedInspections } from './inspectionsOf.ts'
import { agreeAnew, agreedOn, type OwnWords, ownWords, wordsOn } from './ownWords.ts'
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

/** The office says otherwise of a day that is over: what waits of that day would take it back. */
export const dayCorrected = signal<{ day: number; correction: Partial<Declared> }>()

/** Takes the day summaries of any reply that brings them, joined to what the driver has said since. False when they don't count. */
export async function storeEldSummary(reply: Reply): Promise<boolean> {
  if (!Array.isArray(reply.ELDSUMMARY)) return false
  const driver = getPeopleID()
  const told = reply.ELDSUMMARY.map((day) => toldSummary(objectOf(day), driver))
  // A trailer made on the phone may get its carrier's id while this is read: in the entries, too.
  const before = eldSummaryObj.days.map((day) => ({
    ...day,
    Inspections: day.Inspections.map((entry) => ({ ...entry })),
  }))
  const [logged, own] = [await loggedInspections(driver), await ownWords(driver, told)]
  if (driver !== getPeopleID()) return false
  // Of two that crossed, nobody knows which is the newer one.
  if (isOvertaken(reply)) return getELDSummary()

  const joined = told.map((theirs) => {
    const [was, mine] = [before, eldSummaryObj.days].map((days) => ownSummary(theirs, days, own))
    const heard = {
      ...joinDay(theirs, was, own),
      Inspections: inspectionsOf(theirs, was.Inspections, logged),
    }
    // What he has said while this was read is newer than the answer.
    return { mine, heard, day: joinFields({ agreed: was, mine, theirs: heard }, 'mine') }
  })
  // What left the server before midnight says nothing of the new day.
  const isLater = ({ RouteDay }: Pick<DaySummary, 'RouteDay'>) =>
    RouteDay > told[0]?.RouteDay && RouteDay <= todayMidnight()
  eldSummaryObj.days = [...eldSummaryObj.days.filter(isLater), ...joined.map(({ day }) => day)]
  // The carrier has heard what is no longer waiting, but for a certification: that goes with the day's log.
  const agreed = told.map((theirs, place) =>
    own.isWaitingOf(theirs) ? theirs : { ...joined[place].heard, CertDateTime: theirs.CertDateTime },
  )
  agreedSummaries.agreedDays = [...agreedSummaries.agreedDays.filter(isLater), ...agreed]
  for (const { day, mine } of joined) tellCorrection(day, mine)
  // After what waits has followed: an app that is killed between the two has the office's word twice, and not the driver's against it.
  void agreeAnew(driver, told, own)
  if (told[0]?.RouteDay >= todayMidnight()) takeToday(joined[0].day)
  return true
}

/** As the phone has the day. A new run knows only what waits. */
const ownSummary = (theirs: DaySummary, days: DaySummary[], { said }: OwnWords): DaySummary =>
  days.find(({ RouteDay }) => RouteDay === theirs.RouteDay) ??
  Object.assign({}, theirs, { Inspections: [] }, ...wordsOn(theirs, said))

/** What the phone has changed since they last agreed on the day may have come too late for this answer. */
function joinDay(theirs: DaySummary, mine: DaySummary, own: OwnWords): DaySummary {
  const stronger: Side = own.isWaitingOf(theirs) && wordsOn(theirs, own.left).length === 0 ? 'mine' : 'theirs'
  const agreed = agreedOn(theirs, own)
  if (!agreed && stronger === 'theirs') return theirs
  const joined = joinFields({ agreed, mine, theirs }, stronger)
  const names = NAMED.flatMap(([id, ...names]) => {
    if (isAlike(mine[id], theirs[id])) return []
    const said = isAlike(joined[id], mine[id]) ? mine : theirs
    return names.map((name) => [name, said[name]])
  })
  return { ...joined, ...Object.fromEntries(names) }
}

/** Each with what it is called: who chooses another one doesn't leave it the name of the last. */
const NAMED = [
  ['RouteTractorID', 'RouteTractorLicense', 'RouteTruckNumber'],
  ['RouteTrailerID', 'LteTrailerNumber'],
  ['CoDriverID', 'CoDriverName'],
] as const satisfies (keyof Declared)[][]

function tellCorrection(now: DaySummary, before: DaySummary): void {
  const news = DECLARED.filter((name) => !isAlike(now[name], before[name]))
  if (news.length === 0 || now.RouteDay >= todayMidnight()) return
  const correction = Object.fromEntries(news.map((name) => [name, now[name]]))
  dayCorrected.emit({ day: now.RouteDay, correction })
}

/** Who and what is on the road now, the job list says. */
function takeToday({ StartOdometerAOBRD, EndOdometerAOBRD }: DaySummary): void {
  if (StartOdometerAOBRD && StartOdometerAOBRD > 0) setOdometers({ startOdometerAOBRD: StartOdometerAOBRD })
  if (EndOdometerAOBRD && EndOdometerAOBRD > 0) setOdometers({ endOdometerAOBRD: EndOdometerAOBRD })
}
