import { addAgreed, agreeIfNew, readAgreedFrom, type Shared } from '../../config/agreed.ts'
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
import type { Statement } from '../../platform/storage/database.ts'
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
import type { OwnidsRow } from '../../records/rows/route/ownids.ts'
import { listOf, numberOrNull, objectOf, textOf, wholeOf } from '../fields.ts'
import { fields, instant, such, whole } from '../reader.ts'
import { isOvertaken, type Reply, request } from '../request.ts'

const asked = record(() => ({ lastGetELDSummary: 0 }))

type Words = { day: number; copy: Partial<Declared> }

/** Before it is sent: the carrier may hear it, its answer be lost, and the app be killed. */
export const noteSent = (day: number, words: Partial<Declared>) => db.transact(addAgreed('word', day, words))

/** For the transaction in which the driver's word on a past day begins to wait: the next run knows no summary that he changed. */
export function agreeFirst(day: number): Statement[] {
  const agreed = agreedSummaries.agreedDays.find(({ RouteDay }) => RouteDay === day)
  return agreed ? [agreeIfNew('day', day, declaredIn(agreed), getPeopleID())] : []
}

/** He has worked on another phone since. What the carrier says otherwise of these days, he has said later. */
export const leaveWaitingWords = (driver: number) =>
  db.write("UPDATE agreed SET what = 'left' WHERE what = 'day' AND peopleid = ?", [driver])

const waiting = { words: async (_: DaySummary[]): Promise<Words[]> => [] }

/** Whoever keeps what waits of past days tells it, given their summaries. */
export function tellsWaitingWords(words: typeof waiting.words): void {
  waiting.words = words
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
  const told = reply.ELDSUMMARY.map((day) => summaryOf(objectOf(day), driver))
  const inspections = await loggedInspections(driver)
  const before = eldSummaryObj.days.map((day) => ({ ...day }))
  const own = { inspections, ...(await ownNews(driver, told)) }
  if (driver !== getPeopleID()) return false
  // Of two that crossed, nobody knows which is the newer one.
  if (isOvertaken(reply)) return getELDSummary()
  const { isBehind, words, agreed } = own
  if (agreed.length > 0 || (!isBehind && words.length > 0))
    void db.transact([
      ...(isBehind ? [] : [{ sql: FORGET_WORDS, values: [driver] }]),
      ...told.map((day) => ({
        sql: AGREE_ANEW,
        values: [driver, day.RouteDay, JSON.stringify(declaredIn(day))],
      })),
    ])

  const joinedTo = (days: DaySummary[]) => told.map((theirs) => withOwnNews(theirs, { days, ...own }))
  const [joined, heard] = [joinedTo(eldSummaryObj.days), joinedTo(before)]
  eldSummaryObj.days = joined.map(({ day }) => day)
  // The carrier has heard what is no longer waiting, but for a certification: that goes with the day's log.
  agreedSummaries.agreedDays = isBehind
    ? told
    : told.map(({ CertDateTime }, place) => ({ ...heard[place].day, CertDateTime }))
  for (const { day, correction } of joined) {
    const isPast = day.RouteDay < todayMidnight()
    if (isPast && Object.keys(correction).length > 0) dayCorrected.emit({ day: day.RouteDay, correction })
  }
  // What left the server before midnight says nothing of the new day.
  if (told[0]?.RouteDay >= todayMidnight()) takeToday(joined[0].day)
  return true
}

/** Not what the carrier didn't take while the driver was signed in last: it may never take it. */
const OWN_NEWS = `SELECT 1 FROM assetlog WHERE peopleid = ?1 AND waived IS NULL
  UNION ALL SELECT 1 FROM routedetails
  UNION ALL SELECT 1 FROM manifestupdate WHERE peopleid = ?1 LIMIT 1`

/** Nothing is on its way any more. */
const FORGET_WORDS = `DELETE FROM agreed WHERE peopleid = ?1 AND what IN ('word', 'day', 'left') AND NOT EXISTS (${OWN_NEWS})`

const AGREE_ANEW = `UPDATE agreed SET what = 'day', copy = ?3 WHERE peopleid = ?1 AND what IN ('day', 'left') AND day = ?2`

type OwnNews = {
  isBehind: boolean
  /** What the carrier may know of past days since they last agreed. The last word comes first. */
  words: Words[]
  /** As both had the days of which something waits. */
  agreed: Words[]
  /** Those of them that waited here while the driver worked on another phone. */
  left: Words[]
  said: Words[]
}

async function ownNews(driver: number, told: DaySummary[]): Promise<OwnNews> {
  const copiesOf = async (what: Shared) => {
    const read = await readAgreedFrom<Words['copy']>(what, driver, 0, Number.MAX_SAFE_INTEGER)
    return read.ok ? read.value : []
  }
  const [words, agreed, left] = await Promise.all([copiesOf('word'), copiesOf('day'), copiesOf('left')])
  const said = await waiting.words(told)
  const isBehind = Object.keys(routeSaves.owed).length > 0 || (await db.read(OWN_NEWS, [driver])).length > 0
  return { isBehind, words: isBehind ? words.reverse() : [], agreed: [...agreed, ...left], left, said }
}

type Own = OwnNews & { days: DaySummary[]; inspections: Logged | undefined }

/** What the phone has changed since they last agreed on the day may have come too late for this answer. */
function withOwnNews(
  theirs: DaySummary,
  { days, inspections, isBehind, left, said, ...own }: Own,
): { day: DaySummary; correction: Partial<Declared> } {
  const isOfDay = ({ RouteDay }: DaySummary) => RouteDay === theirs.RouteDay
  const isAbout = ({ day }: Words) => day === theirs.RouteDay
  const known = days.find(isOfDay)
  const mine = known ?? Object.assign({}, theirs, ...said.filter(isAbout).map(({ copy }) => copy))
  const stronger: Side = isBehind && !left.some(isAbout) ? 'mine' : 'theirs'
  const copies = [agreedSummaries.agreedDays.find(isOfDay), own.agreed.find(isAbout)?.copy].filter(Boolean)
  const agreed = copies.length > 0 ? heardBy(theirs, Object.assign({}, ...copies), own.words) : undefined
  const isJoined = agreed || stronger === 'mine'
  const joined = isJoined ? joinFields({ agreed, mine, theirs }, stronger) : theirs
  const changed = DECLARED.filter((name) => !isAlike(joined[name], mine[name]))
  return {
    day: { ...joined, Inspections: inspectionsOf(theirs, known?.Inspections, inspections) },
    correction: Object.fromEntries(changed.map((name) => [name, joined[name]])),
  }
}

/** What he repeats of the driver's words is no news. Where he says anything else than before, he may have heard the last of them. */
function heardBy(theirs: DaySummary, agreed: DaySummary, words: Words[]): DaySummary {
  const ofDay = words.filter(({ day }) => day === theirs.RouteDay).map(({ copy }) => copy)
  const heard = DECLARED.flatMap((name) => {
    const said = ofDay.filter((word) => name in word).map((word) => word[name])
    if (said.length === 0 || isAlike(theirs[name], agreed[name])) return []
    return [[name, said.some((word) => isAlike(word, theirs[name])) ? theirs[name] : said[0]]]
  })
  return { ...agreed, ...Object.fromEntries(heard) }
}

const declaredIn = (day: DaySummary): Partial<Declared> =>
  Object.fromEntries(DECLARED.map((name) => [name, day[name]]))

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
>
type Logged = { rows: LoggedInspection[]; carriersID: (id: number) => number }

/** Undefined when the log can't be read. */
async function loggedInspections(driver: number): Promise<Logged | undefined> {
  const statuses = INSPECTIONS.join(', ')
  const [rows, ids] = await Promise.all([
    db.tryRead<LoggedInspection>(
      `SELECT logdate, status, starttime, inspectiontime, inspectionassetid FROM elog
       WHERE peopleid = ? AND status IN (${statuses}) ORDER BY starttime`,
      [driver],
    ),
    db.tryRead<OwnidsRow>('SELECT localid, ownid FROM ownids'),
  ])
  if (!rows.ok || !ids.ok) return undefined
  const own = new Map(ids.value.map(({ localid, ownid }) => [localid, ownid]))
  return { rows: rows.value, carriersID: (id) => own.get(id) ?? id }
}

/**
 * The log says which there are: the carrier hears with it of a new one, and of one that the driver has deleted. What he wrote
 * about it goes there by itself: until then the phone alone knows that.
 */
function inspectionsOf(
  { RouteDay, Inspections }: DaySummary,
  own: DayInspection[] = [],
  logged?: Logged,
): DayInspection[] {
  if (!logged) return Inspections
  const { rows, carriersID } = logged
  // He may have named its vehicle a moment ago: log, summary and his own word learn that one after the other.
  const named = (entry: DayInspection) => ({ ...entry, AssetID: carriersID(entry.AssetID) })
  const [ours, his] = [own.map(named), Inspections.map(named)]
  return rows
    .filter(({ logdate }) => logdate === RouteDay)
    .flatMap((row) => {
      const isOfRow = isEntryOf({ ...row, inspectionassetid: carriersID(row.inspectionassetid ?? 0) })
      const mine = ours.find(isOfRow)
      const theirs = his.find((entry) => entry.StartTime === row.starttime && isOfRow(entry))
      if (!mine || !theirs) return mine ?? theirs ?? []
      return [joinFields({ agreed: undefined, mine, theirs }, 'theirs')]
    })
}
