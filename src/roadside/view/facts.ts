import { currentEngineHours } from '../../config/facts/engineDevice.ts'
import { getTimeZoneShortName } from '../../config/facts/homeTerminal.ts'
import { convertOdometerToCountry, getDistText } from '../../config/facts/measures.ts'
import { isEngineOfRoute } from '../../config/lookups/whoseEngine.ts'
import { build } from '../../core/build.ts'
import { cleanReason } from '../../core/text/texts.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { MALFUNCTION } from '../../elog/events/eldEvents.ts'
import { shownOnDash } from '../../papers/odometers/odometerScales.ts'
import { carrier } from '../../records/carrier/carrier.ts'
import { lte } from '../../records/carrier/lte.ts'
import { obdData } from '../../records/engine/obdData.ts'
import type { LogItem } from '../../records/log/eLogData.ts'
import { PERSONAL_CONVEYANCE, YARD_MOVE } from '../../records/log/elogRow.ts'
import { unassignedDriving } from '../../records/log/unassignedDriving.ts'
import type { DayRecord } from './dayRecord.ts'
import { odometersOf } from './odometerTexts.ts'

export type Fact = [name: string, value: string | number]

/** Driver, carrier and truck: the officer compares them with the licence and the truck. */
export const mainFacts = (record: DayRecord): Fact[] => [
  ['Driver', lte.driverName],
  ['DL # / State', cleanReason(carrier.DriversLicense)],
  ['Co-Driver', record.CoDriverName],
  ['Carrier', record.CompanyName],
  ['USDOT #', carrier.DOTNum || lte.dotNumber],
  ['Shipping Documents', record.RouteTrackingID],
  ['Truck', record.routeTractorName],
  ['Truck Plate', record.routeTruckLicense],
  ['Trailer', record.routeTrailerName],
  [`${getDistText('capital')} Today`, record.eLogDist],
  ['Odometer', odometersOf(record, convertOdometerToCountry)],
  ['Exempt', record.exemption],
]

/** What an officer calls the recorder. The older rule's recorders have another name in plain hours-of-service editions. */
export function kindOf(isAOBRD: boolean): 'ELD' | 'AOBRD' | 'HOS' {
  if (!isAOBRD) return 'ELD'
  return build.drav ? 'HOS' : 'AOBRD'
}

/** The other fields that the rules demand on a record. */
export function otherFacts(record: DayRecord): Fact[] {
  const kind = kindOf(record.isAOBRD)
  const hours = record.day === todayMidnight() && isEngineHeard() && currentEngineHours()
  return [
    ['Record Date', formatDate(record.day, 'MM/DD/YYYY')],
    ['Display Date', formatDate(Date.now(), 'MM/DD/YYYY')],
    ['24 Period Start', 'Midnight'],
    ['Time Zone', getTimeZoneShortName()],
    ['Driver ID', record.DriverID],
    ['Co-Driver ID', record.CoDriverID],
    ['VIN', record.vin],
    ['Dashboard Odometer', odometersOf(record, shownOnDash)],
    ...(hours ? [['Engine Hours', hours] satisfies Fact] : []),
    [record.day < todayMidnight() ? 'Last Location' : 'Current Location', record.place],
    [`${kind} ID`, build.productCode],
    [`${kind} Manufacturer`, 'Tessarin Labs'],
    ['Malfunctions and Diagnostics', malfunctionsOf(record)],
    ['Unidentified Driving', unidentifiedDrives(record)],
    ['Log Number', record.LogID],
    ['Authentication', record.FMCSAAuth],
    ['Carrier Address', addressOf('Company')],
    ['Main Terminal', addressOf('Terminal')],
  ]
}

/** False if the engine that was last heard belongs to another truck than today's. */
const isEngineHeard = () => obdData.lastTruckDistance > 0 && isEngineOfRoute()

const MOVES: Record<number, string> = {
  [YARD_MOVE]: 'Yard Move',
  [PERSONAL_CONVEYANCE]: 'Personal Conveyance',
}

/** Name of the duty's special move, as "Yard Move"; undefined without one. */
export const moveOf = ({ moveType }: LogItem): string | undefined => MOVES[moveType]

const countOf = (found: unknown[]) => found.length || 'None'

export const malfunctionsOf = ({ eventsToday }: DayRecord) =>
  countOf(eventsToday.filter(({ type }) => type === MALFUNCTION))

/** Number of unidentified drives on that day, including those that the driver has rejected. */
export const unidentifiedDrives = ({ day }: DayRecord) =>
  countOf(unassignedDriving.drives.filter(({ DRIVEDAY }) => DRIVEDAY === day))

const addressOf = (place: 'Company' | 'Terminal') =>
  [
    carrier[`${place}Address`],
    carrier[`${place}City`],
    `${carrier[`${place}State`]} ${carrier[`${place}Zip`]}`.trim(),
  ]
    .filter(Boolean)
    .join(', ')
