import { addAgreed, readAgreedFrom } from '../../config/agreed.ts'
import { db } from '../../config/db.ts'
import { getDriverNameFromID } from '../../config/lookups/names.ts'
import { setOdometers } from '../../config/lookups/routeOdometers.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { build } from '../../core/build.ts'
import { isAlike, joinFields, type Side } from '../../core/changes.ts'
import { GET_ELD_SUMMARY } from '../../core/commands.ts'
import { record } from '../../core/record.ts'
import { checkConnection } from '../../core/screen/connection.ts'
import { signal } from '../../core/signal.ts'
import { cleanReason } from '../../core/text/texts.ts'
import { MINUTE } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import {
  agreedSummaries,
  type DayInspection,
  type DaySummary,
  DECLARED,
  type Declared,
  eldSummaryObj,
  isEntryOf,
} from '../../records/log/eldSummaryObj.ts'
import { type ElogRow, INSPECTIONS } from '../../records/log/elogRow.ts'
import { routeSaves } from '../../records/route/routeSaves.ts'
import { listOf, numberOrNull, objectOf, textOf, wholeOf } from '../fields.ts'
import { fields, instant, such, whole } from '../reader.ts'
import { isOvertaken, type Reply, request } from '../request.ts'

const asked = record(() => ({ lastGetELDSummary: 0 }))

/** Before it is sent: the carrier may hear it, his answer be lost, and the app be killed. */
export const noteSent = (day: number, words: Partial<Declared>) => db.transact(addAgreed('word', day, words))

type Word = { day: number; copy: Partial<Declared> }

/** What the carrier may know of past days since they last agreed. The last word comes first. */
async function wordsOf(driver: number): Promise<Word[]> {
  const words = await readAgreedFrom<Partial<Declared>>('word', driver, 0, Number.MAX_SAFE_INTEGER)
  return words.ok ? words.value.reverse() : []
}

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
  const inspections = await loggedInspections(driver)
  const before = eldSummaryObj.days.map((day) => ({ ...day }))
  const words = await wordsOf(driver)
  const isBehind = await hasOwnNews(driver)
  if (driver !== getPeopleID()) return false
  // Of two that crossed, nobody knows which is the newer one.
  if (isOvertaken(reply)) return getELDSummary()
  if (!isBehind && words.length > 0) void db.transact([{ sql: FORGET_WORDS, values: [driver] }])

  const told = reply.ELDSUMMARY.map((day) => summaryOf(objectOf(day), driver))
  const stronger: Side = isBehind ? 'mine' : 'theirs'
  const own = { inspections, words: isBehind ? words : [], stronger }
  const joinedTo = (days: DaySummary[]) => told.map((theirs) => withOwnNews(theirs, { days, ...own }))
  const [days, heard] = [joinedTo(eldSummaryObj.days), joinedTo(before)]
  const corrections = days.flatMap((day) => correctionOf(day, eldSummaryObj.days) ?? [])
  eldSummaryObj.days = days
  // The carrier has heard what is no longer waiting, but for a certification: that goes with the day's log.
  agreedSummaries.agreedDays = isBehind
    ? told
    : told.map(({ CertDateTime }, place) => ({ ...heard[place], CertDateTime }))
  for (const correction of corrections) dayCorrected.emit(correction)
  // What left the server before midnight says nothing of the new day.
  if (told[0]?.RouteDay >= todayMidnight()) takeToday(days[0])
  return true
}

/** Not what the carrier didn't take while the driver was signed in last: it may never take it. */
const OWN_NEWS = `SELECT 1 FROM assetlog WHERE peopleid = ?1 AND waived IS NULL
  UNION ALL SELECT 1 FROM routedetails
  UNION ALL SELECT 1 FROM manifestupdate WHERE peopleid = ?1 LIMIT 1`

/** Nothing is on its way any more. */
const FORGET_WORDS = `DELETE FROM agreed WHERE peopleid = ?1 AND what = 'word' AND NOT EXISTS (${OWN_NEWS})`

const hasOwnNews = async (driver: number) =>
  Object.keys(routeSaves.owed).length > 0 || (await db.read(OWN_NEWS, [driver])).length > 0

type Own = {
  days: DaySummary[]
  inspections: LoggedInspection[] | undefined
  words: Word[]
  stronger: Side
}

/** What the phone has changed since they last agreed on the day may have come too late for this answer. */
function withOwnNews(theirs: DaySummary, { days, inspections, words, stronger }: Own): DaySummary {
  const isOfDay = ({ RouteDay }: DaySummary) => RouteDay === theirs.RouteDay
  const mine = days.find(isOfDay)
  const agreed = heardBy(theirs, agreedSummaries.agreedDays.find(isOfDay), words)
  const isJoined = mine && (agreed || stronger === 'mine')
  return {
    ...(isJoined ? joinFields({ agreed, mine, theirs }, stronger) : theirs),
    Inspections: inspectionsOf(theirs, mine?.Inspections, inspections),
  }
}

/** What he repeats of the driver's words is no news. Where he says anything else than before, he may have heard the last of them. */
function heardBy(theirs: DaySummary, agreed: DaySummary | undefined, words: Word[]): DaySummary | undefined {
  if (!agreed) return undefined
  const ofDay = words.filter(({ day }) => day === theirs.RouteDay).map(({ copy }) => copy)
  const heard = DECLARED.flatMap((name) => {
    const said = ofDay.filter((word) => name in word).map((word) => word[name])
    if (said.length === 0 || isAlike(theirs[name], agreed[name])) return []
    return [[name, said.some((word) => isAlike(word, theirs[name])) ? theirs[name] : said[0]]]
  })
  return { ...agreed, ...Object.fromEntries(heard) }
}

function correctionOf(
  now: DaySummary,
  days: DaySummary[],
): { day: number; correction: Partial<Declared> } | undefined {
  const { RouteDay: day } = now
  const before = days.find(({ RouteDay }) => RouteDay === day)
  if (!before || day >= todayMidnight()) return undefined
  const news = DECLARED.filter((name) => !isAlike(now[name], before[name]))
  if (news.length === 0) return undefined
  return { day, correction: Object.fromEntries(news.map((name) => [name, now[name]])) }
}

const clean = (value: unknown) => cleanReason(textOf(value))

const summaryOf = (day: Reply, driver: number): DaySummary => ({
  RouteDay: wholeOf(day.ROUTEDAY),
  LogID: wholeOf(day.LOGID),
  RouteODStart: numberOrNull(day.STARTODOMETER),
  RouteODEnd: numberOrNull(day.ENDODOMETER),
  StartOdometerAOBRD: wholeOrNull(day.STARTODOMETERAOBRD),
  EndOdometerAOBRD: wholeOrNull(day.ENDODOMETERAOBRD),
  EditedOdometer: wholeOf(day.EDITEDODOMETER),
  RouteTractorID: wholeOf(day.TRACTORID),
  RouteTractorLicense: clean(day.TRACTORLICENSE),
  RouteTruckNumber: clean(day.TRUCKNUMBER),
  DriverEnteredVIN: clean(day.DEV),
  RouteTrailerID: listOf(day.TRAILERID).map(wholeOf),
  RouteTrailerLicense: clean(day.TRAILERLICENSE),
  LteTrailerNumber: clean(day.LTETRAILERNUMBER),
  CoDriverID: wholeOf(day.CODRIVERID),
  CoDriverName: cleanReason(coDriverOf(day)),
  RouteTrackingID: clean(day.ROUTETRACKINGID),
  Inspections: listOf(day.INSPECTIONS).flatMap((sent) => inspectionOf(sent) ?? []),
  FMCSAAuth: textOf(day.FMCSAAUTH),
  DrivingDutyCount: wholeOf(day.DRIVINGDUTYCOUNT),
  CertDateTime: wholeOf(day.CDT),
  PeopleForAsset: Array.isArray(day.PFA) ? day.PFA.map(wholeOf) : [driver],
  LoginList: listOf(day.LI).map(textOf),
})

const identity = fields({
  InspTime: instant,
  DutyStatus: such(whole, (status) => INSPECTIONS.includes(status)),
})

/** Undefined for one without a time or a kind: it is nobody's. */
function inspectionOf(sent: unknown): DayInspection | undefined {
  const told = identity(sent)
  if (!told) return undefined
  const entry = objectOf(sent)
  return {
    ...told,
    AssetID: wholeOf(entry.AssetID),
    AssetID2: wholeOf(entry.AssetID2),
    AssetType: wholeOf(entry.AssetType),
    ODReading: numberOrNull(entry.ODReading),
    Defects: wholeOf(entry.Defects),
    DefectList: listOf(entry.DefectList).map(wholeOf),
    Comment: textOf(entry.Comment),
    TrailerName: textOf(entry.TrailerName),
    Location: textOf(entry.Location),
    Lat: textOf(entry.Lat),
    Lon: textOf(entry.Lon),
    StartTime: wholeOf(entry.StartTime),
    EndTime: wholeOf(entry.EndTime),
  }
}

const wholeOrNull = (value: unknown) => {
  const number = numberOrNull(value)
  return number === null ? null : Math.trunc(number)
}

/** A full build knows the carrier's drivers; the server's word counts where it names nobody. */
function coDriverOf({ CODRIVERID, CODRIVERNAME }: Reply): string {
  if (CODRIVERNAME === null || CODRIVERNAME === 'null') return ''
  const id = build.liteVer ? 0 : wholeOf(CODRIVERID)
  return id === 0 ? textOf(CODRIVERNAME) : getDriverNameFromID(id)
}

/** Who and what is on the road now, the job list says. */
function takeToday({ StartOdometerAOBRD, EndOdometerAOBRD }: DaySummary): void {
  if (StartOdometerAOBRD && StartOdometerAOBRD > 0) setOdometers({ startOdometerAOBRD: StartOdometerAOBRD })
  if (EndOdometerAOBRD && EndOdometerAOBRD > 0) setOdometers({ endOdometerAOBRD: EndOdometerAOBRD })
}

type LoggedInspection = Pick<
  ElogRow,
  'logdate' | 'status' | 'starttime' | 'inspectiontime' | 'inspectionassetid'
> & { ownid: number | null }

/** Undefined when the log can't be read. */
async function loggedInspections(driver: number): Promise<LoggedInspection[] | undefined> {
  const statuses = INSPECTIONS.join(', ')
  const rows = await db.tryRead<LoggedInspection>(
    `SELECT logdate, status, starttime, inspectiontime, inspectionassetid, ownid
     FROM elog LEFT JOIN ownids ON localid = inspectionassetid WHERE peopleid = ? AND status IN (${statuses}) ORDER BY starttime`,
    [driver],
  )
  return rows.ok ? rows.value : undefined
}

/**
 * The log says which there are: the carrier hears with it of a new one, and of one that the driver has deleted. What he wrote
 * about it goes there by itself: until then the phone alone knows that.
 */
function inspectionsOf(
  { RouteDay, Inspections }: DaySummary,
  own: DayInspection[] = [],
  logged?: LoggedInspection[],
): DayInspection[] {
  if (!logged) return Inspections
  return logged
    .filter(({ logdate }) => logdate === RouteDay)
    .flatMap((row) => {
      const mine = own.find(belongsTo(row))
      const theirs = Inspections.filter(({ StartTime }) => StartTime === row.starttime).find(belongsTo(row))
      if (!mine || !theirs) return mine ?? theirs ?? []
      return [joinFields({ agreed: undefined, mine, theirs }, 'theirs')]
    })
}

/** The carrier may have named its vehicle a moment ago: the log learns that later than the summaries. */
const belongsTo = (row: LoggedInspection) => (entry: DayInspection) =>
  [row.inspectionassetid, row.ownid].some((id) => id && isEntryOf({ ...row, inspectionassetid: id })(entry))
