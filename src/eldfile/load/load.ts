import { db } from '../../config/db.ts'
import { getAssetVinFromID } from '../../config/lookups/assets.ts'
import { getDriverEmailFromID, getDriverIDFromName, getDriverNameFromID } from '../../config/lookups/names.ts'
import { configNumber, configText } from '../../config/settings.ts'
import { getCompanyID, getPeopleID } from '../../config/signIn.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { logGuid } from '../../core/eldValues.ts'
import { cleanReason } from '../../core/text/texts.ts'
import { dayDelta, logDays, todayMidnight } from '../../core/time/clock.ts'
import { getCertEventsForDate } from '../../elog/day/dayEvents.ts'
import { endOf } from '../../elog/day/drivenDay.ts'
import { MALFUNCTION } from '../../elog/events/eldEvents.ts'
import { readRows } from '../../elog/rows/elogTable.ts'
import { isExemptDay } from '../../hos/exemptions/exemptDay.ts'
import { type TruckAt, trucksOn } from '../../manifest/fields/trucksOn.ts'
import { carrier } from '../../records/carrier/carrier.ts'
import { lte } from '../../records/carrier/lte.ts'
import {
  allTrailers,
  type DayInspection,
  type DaySummary,
  eldSummaryObj,
} from '../../records/log/eldSummaryObj.ts'
import { type ElogRow, TRAILER_POST_TRIP, TRAILER_PRE_TRIP } from '../../records/log/elogRow.ts'
import { roadside } from '../../records/log/roadside.ts'
import { type UnassignedDrive, unassignedDriving } from '../../records/log/unassignedDriving.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { type Manifest, NO_CO_DRIVER, routeData } from '../../records/route/routeData.ts'
import type { EventlogRow } from '../../records/rows/log/eventlog.ts'
import { plainText } from '../lines/plainText.ts'
import { type DutyEntry, dutyEntriesOf } from './dutyEntries.ts'
import { type EngineHistory, engineHoursAt, loadEngineHistory, vinsOf } from './engineHistory.ts'

/** Both days are told by the midnight at which they begin. */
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
    /** What the driver has written for the officer. */
    comment: string
    authentication: string
    /** The summaries of these days, newest first. */
    summaries: readonly DaySummary[]
    entries: readonly DutyEntry[]
    /** Where, and with which odometer, each log day ended (`endOf`). */
    ends: ReadonlyMap<number, DutyEntry>
    certifications: readonly { eventTime: number; logDate: number; assetid: number }[]
    malfunctions: readonly Malfunction[]
    unidentified: readonly UnassignedDrive[]
    history: EngineHistory
    engineVins: ReadonlyMap<number, string>
    /** The trucks, trailers and people that the other fields name, by their ids. */
    assets: ReadonlyMap<number, { name: string; vin: string }>
    people: ReadonlyMap<number, string>
    manifest: Readonly<Record<number, Manifest>>
    /** Today's route. */
    route: { tractorId: number; driverEnteredVin: string; odometer: number }
    /** The last position in the driver's log up to the first day. If it has none, the phone's position. */
    position: Position
    /** On the last day, as the officer's view tells it. */
    isExempt: boolean
  }
>

/** Undefined if the carrier's summaries are missing, or the log or the engine's records can't be read. */
export async function load({ firstDay, lastDay }: DayRange): Promise<EldFileData | undefined> {
  deviceLog(`ELDFILEGEN: initStructs ${firstDay}, ${lastDay}`)
  if (eldSummaryObj.days.length === 0) return undefined
  const personId = getPeopleID()
  const end = dayDelta(lastDay, 1)
  const { sql, values } = readRows({ driver: personId, from: firstDay, to: end })
  const known = copiedSummaries()
  const inRange = known.filter(({ RouteDay }) => firstDay <= RouteDay && RouteDay <= lastDay)
  const today = known.find(({ RouteDay }) => RouteDay === todayMidnight())
  // Taken before the first `await`: meanwhile the next request may bring another comment.
  const comment = plainText(roadside.inspectorMessage).slice(0, 60)
  const trucks = await trucksOn(daysOf({ firstDay, lastDay }))
  const { truckAt } = trucks
  const [history, log, malfunctions, position, certifications, authentication] = await Promise.all([
    loadEngineHistory(personId, Date.now(), truckAt),
    db.tryRead<ElogRow>(sql, values),
    db.read<Malfunction>(MALFUNCTIONS, [personId, MALFUNCTION, firstDay, end]),
    positionBefore(personId, firstDay),
    Promise.all(daysOf({ firstDay, lastDay }).map(getCertEventsForDate)),
    logGuid(inRange.find(({ FMCSAAuth }) => FMCSAAuth)?.FMCSAAuth ?? ''),
  ])
  if (!history || !log.ok) return undefined
  const summaries = inRange.map((day) => ({
    ...day,
    RouteTractorID: truckAt(lastMomentOf(day.RouteDay), day.RouteTractorID),
  }))
  const entries = dutyEntriesOf(
    log.value
      .filter(({ logdate }) => logdate <= lastDay)
      .map((row) => ({ ...row, assetid: truckAt(row.starttime, row.assetid) })),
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
    ends: endsOf({ firstDay, lastDay }, log.value, history, truckAt),
    certifications: certifications.flat().map(({ eventTime, logDate }) => ({
      eventTime,
      logDate,
      assetid: summaries.find(({ RouteDay }) => RouteDay === logDate)?.RouteTractorID ?? 0,
    })),
    malfunctions: malfunctions.map((row) => ({ ...row, assetid: truckAt(row.rectime, row.assetid) })),
    unidentified: unassignedDriving.drives
      .filter(({ startTime }) => firstDay <= startTime && startTime < end)
      .map((drive) => ({ ...drive, assetid: truckAt(drive.startTime, drive.assetid) })),
    history,
    engineVins: vinsOf(history),
    assets: assetsOf(
      [
        ...summaries.flatMap(({ RouteTractorID, RouteTrailerID }) => [RouteTractorID, ...RouteTrailerID]),
        ...entries.map(({ assetid }) => assetid),
        ...history.keys(),
      ],
      trucks.nameOf,
    ),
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
    isExempt: isExemptDay(lastDay, log.value),
  }
}

const MALFUNCTIONS = `SELECT diagcode, eventcode, rectime, assetid, odometer, enginehours FROM eventlog
  WHERE peopleid = ? AND eventtype = ? AND rectime >= ? AND rectime < ? ORDER BY rowid`

const lastMomentOf = (day: number) => dayDelta(day, 1) - 1

/** Copies of the day summaries, which the app may change while the file is made. */
const copiedSummaries = (): DaySummary[] =>
  JSON.parse(JSON.stringify(eldSummaryObj.days)).map((day: DaySummary) => ({
    ...day,
    RouteTrailerID: [...allTrailers(day), ...day.Inspections.flatMap(trailerOf)],
  }))

/** The trailer of an inspection. A day's summary names only the last trailer. If the driver changed it, the inspections name the others. */
const trailerOf = ({ DutyStatus, AssetID, AssetID2 }: DayInspection): number[] => {
  const trailer = [TRAILER_PRE_TRIP, TRAILER_POST_TRIP].includes(DutyStatus) ? AssetID : AssetID2
  return trailer ? [trailer] : []
}

export const daysOf = ({ firstDay, lastDay }: DayRange) => logDays(firstDay, lastDay)

/** Today ends with the present moment. No engine record can be later, so the last one before it tells the hours. */
const endsOf = (
  range: DayRange,
  rows: ElogRow[],
  history: EngineHistory,
  truckAt: TruckAt,
): EldFileData['ends'] =>
  new Map(
    daysOf(range).flatMap((day) => {
      const end = endOf(day, rows)
      if (!end) return []
      const [entry] = dutyEntriesOf([{ ...end, assetid: truckAt(lastMomentOf(day), end.assetid) }], history)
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

/** `today`: undefined in the first moments after midnight, as today has no summary yet. */
function coDriverOf(today: DaySummary | undefined): EldFileData['coDriver'] {
  const { CoDriverName = '', CoDriverID = 0 } = today ?? {}
  if (CoDriverName === NO_CO_DRIVER) return { name: '', email: '' }
  const id = CoDriverID || getDriverIDFromName(CoDriverName)
  return {
    name: getDriverNameFromID(id) || cleanReason(CoDriverName),
    email: plainText(getDriverEmailFromID(id)),
  }
}

const assetsOf = (ids: number[], nameOf: (id: number) => string): EldFileData['assets'] =>
  new Map([...new Set(ids)].map((id) => [id, { name: nameOf(id), vin: getAssetVinFromID(id) }]))

/** The names of the people in the summaries: from the carrier's list, or for a co-driver from the summary itself. */
function peopleOf(summaries: DaySummary[]): EldFileData['people'] {
  const coDrivers = summaries.map(
    ({ CoDriverID, CoDriverName }) => [CoDriverID, cleanReason(CoDriverName)] as const,
  )
  const listed = summaries
    .flatMap(({ PeopleForAsset }) => PeopleForAsset)
    .map((id) => [id, getDriverNameFromID(id)] as const)
  return new Map([...coDrivers, ...listed].filter(([id, name]) => id && name))
}
