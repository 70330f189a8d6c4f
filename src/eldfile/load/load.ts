import { db } from '../../config/db.ts'
import { getAssetNameFromID, getAssetVinFromID } from '../../config/lookups/assets.ts'
import { getDriverEmailFromID, getDriverIDFromName } from '../../config/lookups/names.ts'
import { configNumber, configText } from '../../config/settings.ts'
import { getCompanyID, getPeopleID } from '../../config/signIn.ts'
import { build } from '../../core/build.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { logGuid } from '../../core/eldValues.ts'
import { cleanReason } from '../../core/text/texts.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { isDateAOBRD } from '../../elog/aobrd.ts'
import { getCertEventsForDate } from '../../elog/day/dayEvents.ts'
import { endOf } from '../../elog/day/drivenDay.ts'
import { MALFUNCTION } from '../../elog/events/eldEvents.ts'
import { readRows } from '../../elog/rows/elogTable.ts'
import { choicesOf, wasExempt } from '../../hos/rules/earlierChoices.ts'
import { currentRules } from '../../hos/rules/fromSettings.ts'
import { carrier } from '../../records/carrier/carrier.ts'
import { lte } from '../../records/carrier/lte.ts'
import { referenceLists } from '../../records/carrier/referenceLists.ts'
import { type DayInspection, type DaySummary, eldSummaryObj } from '../../records/log/eldSummaryObj.ts'
import { type ElogRow, TRAILER_POST_TRIP, TRAILER_PRE_TRIP } from '../../records/log/elogRow.ts'
import { roadside } from '../../records/log/roadside.ts'
import { type UnassignedDrive, unassignedDriving } from '../../records/log/unassignedDriving.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { type Manifest, NO_CO_DRIVER, routeData } from '../../records/route/routeData.ts'
import type { EventlogRow } from '../../records/rows/log/eventlog.ts'
import { plainText } from '../lines/plainText.ts'
import { type DutyEntry, dutyEntriesOf } from './dutyEntries.ts'
import { type EngineHistory, engineHoursAt, loadEngineHistory, loadEngineVins } from './engineHistory.ts'

/** The starts of its first and of its last log day. */
export type DayRange = { firstDay: number; lastDay: number }

type Malfunction = Pick<
  EventlogRow,
  'diagcode' | 'eventcode' | 'rectime' | 'assetid' | 'odometer' | 'enginehours'
>
type Position = { lat: number; lon: number }

/** All that an ELD output file is made of, as it was at one moment. Nothing changes it afterwards. */
export type EldFileData = Readonly<
  DayRange & {
    personId: number
    companyId: number
    driver: { name: string; email: string; license: string; cycle: number }
    coDriver: { name: string; email: string }
    company: { name: string; state: string; dotNumber: string }
    /** For the officer. */
    comment: string
    authentication: string
    /** The range's, from the newest day to the oldest. */
    summaries: readonly DaySummary[]
    entries: readonly DutyEntry[]
    /** By log day, what came of its last duty. */
    ends: ReadonlyMap<number, DutyEntry>
    certifications: readonly { eventTime: number; logDate: number; assetid: number }[]
    malfunctions: readonly Malfunction[]
    unidentified: readonly UnassignedDrive[]
    history: EngineHistory
    engineVins: ReadonlyMap<number, string>
    /** By the ids of trucks, trailers and people that the rest names. */
    assets: ReadonlyMap<number, { name: string; vin: string }>
    people: ReadonlyMap<number, string>
    manifest: Readonly<Record<number, Manifest>>
    /** Today's. */
    route: { tractorId: number; driverEnteredVin: string; odometer: number }
    /** Where the driver was before the range, or else where the phone is. */
    position: Position
    isAobrd: boolean
    isExempt: boolean
  }
>

/** Undefined while the carrier's summaries are missing, or when the log or the engine's records can't be read. */
export async function load({ firstDay, lastDay }: DayRange): Promise<EldFileData | undefined> {
  deviceLog(`ELDFILEGEN: initStructs ${firstDay}, ${lastDay}`)
  if (eldSummaryObj.days.length === 0) return undefined
  const personId = getPeopleID()
  const end = dayDelta(lastDay, 1)
  const { sql, values } = readRows('elog', { driver: personId, from: firstDay, to: end })
  const known = copiedSummaries()
  const summaries = known.filter(({ RouteDay }) => firstDay <= RouteDay && RouteDay <= lastDay)
  const today = known.find(({ RouteDay }) => RouteDay === todayMidnight())
  // The next request may bring another one while this is read.
  const comment = plainText(roadside.inspectorMessage).slice(0, 60)
  const [history, log, engineVins, malfunctions, position, certifications, authentication] =
    await Promise.all([
      loadEngineHistory(personId, Date.now()),
      db.tryRead<ElogRow>(sql, values),
      loadEngineVins(personId),
      db.read<Malfunction>(MALFUNCTIONS, [personId, MALFUNCTION, firstDay, end]),
      positionBefore(personId, firstDay),
      Promise.all(daysOf({ firstDay, lastDay }).map(getCertEventsForDate)),
      logGuid(summaries.find(({ FMCSAAuth }) => FMCSAAuth)?.FMCSAAuth ?? ''),
    ])
  // Another driver has signed in meanwhile: the file would be half his.
  if (!history || !log.ok || personId !== getPeopleID()) return undefined
  const entries = dutyEntriesOf(
    log.value.filter(({ logdate }) => logdate <= lastDay),
    history,
  )
  deviceLog('ELDFILEGEN: initEldByDutyStatus complete')
  deviceLog('ELDFILEGEN: getCertEventsForDate complete')
  return {
    firstDay,
    lastDay,
    personId,
    companyId: getCompanyID(),
    driver: {
      name: cleanReason(lte.driverName),
      email: plainText(configText('USER_EMAIL')),
      license: cleanReason(carrier.DriversLicense),
      cycle: configNumber('US_CYCLE_SELECTION'),
    },
    coDriver: coDriverOf(today),
    company: {
      name: cleanReason(lte.companyName),
      state: cleanReason(lte.companyState),
      dotNumber: cleanReason(carrier.DOTNum || lte.dotNumber),
    },
    comment,
    authentication,
    summaries,
    entries,
    ends: endsOf({ firstDay, lastDay }, log.value, history),
    certifications: certifications.flat().map(({ eventTime, logDate }) => ({
      eventTime,
      logDate,
      assetid: summaries.find(({ RouteDay }) => RouteDay === logDate)?.RouteTractorID ?? 0,
    })),
    malfunctions,
    unidentified: unassignedDriving.drives
      .filter(({ startTime }) => firstDay <= startTime && startTime < end)
      .map((drive) => ({ ...drive })),
    history,
    engineVins: new Map([...engineVins].map(([truck, vin]) => [truck, cleanReason(vin)])),
    assets: assetsOf([
      ...summaries.flatMap(({ RouteTractorID, RouteTrailerID }) => [RouteTractorID, ...RouteTrailerID]),
      ...entries.map(({ assetid }) => assetid),
      ...history.keys(),
    ]),
    people: peopleOf(summaries),
    manifest: Object.fromEntries(
      Object.entries(routeData.manifest).map(([day, manifest]) => [day, { ...manifest }]),
    ),
    route: {
      tractorId: routeData.routeTractorID,
      driverEnteredVin: cleanReason(routeData.driverEnteredVin),
      odometer: routeData.routeODEnd ?? 0,
    },
    position,
    isAobrd: isDateAOBRD(firstDay),
    isExempt: isAlwaysExempt(lastDay, log.value),
  }
}

/** By an exemption that he claimed then for all of his days, or because he drove exempt from the rules. */
export function isAlwaysExempt(day: number, rows: ElogRow[]): boolean {
  const { shortHaul100, shortHaul16, agriculture150 } = choicesOf(day) ?? currentRules(day)
  return (!build.server40 && (shortHaul100 || shortHaul16 || agriculture150)) || wasExempt(day, rows)
}

const MALFUNCTIONS = `SELECT diagcode, eventcode, rectime, assetid, odometer, enginehours FROM eventlog
  WHERE peopleid = ? AND eventtype = ? AND rectime >= ? AND rectime < ? ORDER BY rowid`

/** What is stored as JSON comes back whole from it. */
const copiedSummaries = (): DaySummary[] =>
  JSON.parse(JSON.stringify(eldSummaryObj.days)).map((day: DaySummary) => ({
    ...day,
    RouteTrailerID: [...day.RouteTrailerID, ...day.Inspections.flatMap(trailerOf)],
  }))

/** A day's summary names the last trailer only; whoever changed it has inspected the others. */
const trailerOf = ({ DutyStatus, AssetID, AssetID2 }: DayInspection): number[] => {
  const trailer = [TRAILER_PRE_TRIP, TRAILER_POST_TRIP].includes(DutyStatus) ? AssetID : AssetID2
  return trailer ? [trailer] : []
}

export function daysOf({ firstDay, lastDay }: DayRange): number[] {
  const days: number[] = []
  for (let day = firstDay; day <= lastDay; day = dayDelta(day, 1)) days.push(day)
  return days
}

/** The engine has told nothing since the present moment, but before. */
const endsOf = (range: DayRange, rows: ElogRow[], history: EngineHistory): EldFileData['ends'] =>
  new Map(
    daysOf(range).flatMap((day) => {
      const end = endOf(day, rows)
      if (!end) return []
      const [entry] = dutyEntriesOf([end], history)
      return [[day, { ...entry, engineHours: entry.engineHours || engineHoursAt(history, entry) }] as const]
    }),
  )

async function positionBefore(driver: number, day: number): Promise<Position> {
  const [row] = await db.read<Pick<ElogRow, 'lat' | 'lon'>>(
    'SELECT lat, lon FROM elog WHERE peopleid = ? AND logdate <= ? ORDER BY logdate DESC, starttime DESC LIMIT 1',
    [driver, day],
  )
  return row
    ? { lat: Number(row.lat) || 0, lon: Number(row.lon) || 0 }
    : { lat: lastPosition.lat, lon: lastPosition.lon }
}

/** Until midnight has been noted the first summary is still yesterday's. */
function coDriverOf(today: DaySummary | undefined): EldFileData['coDriver'] {
  const { CoDriverName = '', CoDriverID = 0 } = today ?? {}
  if (CoDriverName === NO_CO_DRIVER) return { name: '', email: '' }
  const id = CoDriverID || (CoDriverName ? getDriverIDFromName(CoDriverName) : 0)
  return { name: nameOf(id) || cleanReason(CoDriverName), email: plainText(getDriverEmailFromID(id)) }
}

/** As the carrier writes it: everywhere else it has lost its accented letters. */
const nameOf = (id: number) => cleanReason(referenceLists.driverList.find(({ ID }) => ID === id)?.DR ?? '')

const assetsOf = (ids: number[]): EldFileData['assets'] =>
  new Map([...new Set(ids)].map((id) => [id, { name: getAssetNameFromID(id), vin: getAssetVinFromID(id) }]))

/** The carrier's list names most of them, and a day's summary its co-driver. */
function peopleOf(summaries: DaySummary[]): EldFileData['people'] {
  const coDrivers = summaries.map(
    ({ CoDriverID, CoDriverName }) => [CoDriverID, cleanReason(CoDriverName)] as const,
  )
  const listed = summaries
    .flatMap(({ PeopleForAsset }) => PeopleForAsset)
    .map((id) => [id, nameOf(id)] as const)
  return new Map([...coDrivers, ...listed].filter(([id, name]) => id && name))
}
