/*
 * Turns the stored rows of a log day into the lists and flags that a view of the day shows.
 * `dayView` sorts the rows by kind and hands each kind to its own small converter. What the rows
 * don't hold comes in through `Surroundings`: what the driver wrote at inspections, the country at
 * a given time, and whether waiting time counts. The exemption fields start out neutral here, and
 * `withExemptions` sets them afterwards.
 */
import { CANADIAN_RULES, US_RULES } from '../../core/cycles.ts'
import { wholeNumber } from '../../core/values.ts'
import type {
  ELogData,
  FuelItem,
  InspectionItem,
  LogItem,
  LogSpan,
  Violation,
} from '../../records/log/eLogData.ts'
import { type DayInspection, isEntryOf } from '../../records/log/eldSummaryObj.ts'
import {
  CERTIFIED,
  type Duty,
  type ElogRow,
  FUEL,
  HOURS_DEFERRED,
  HOURS_MADE_UP,
  INSPECTIONS,
  NON_CDL_DAY,
  SHORT_HAUL_DAY,
  US_VIOLATION,
} from '../../records/log/elogRow.ts'
import { getAuthority } from '../rows/authority.ts'
import { isAt, isBorderRow, isDutyRow, isMoveRow, isViolationRow, movedHours } from '../rows/dayRows.ts'
import { timeOf } from '../rows/heard.ts'

export type DayView = Omit<ELogData, 'currentLogDate' | 'loadedDay' | 'currentDayViolations'>

export type Surroundings = {
  inspections: DayInspection[]
  countryOf: (row: ElogRow, time: number) => string
  /** The driver claims waiting time at oil fields. */
  countsWaitTime: boolean
}

/**
 * `isExempt` is left out of the result, so a caller that needs a whole `DayView` has to add it.
 */
export function dayView(rows: ElogRow[], surroundings: Surroundings): Omit<DayView, 'isExempt'> {
  const moves = rows.filter(isMoveRow)
  const has = (status: number) => rows.some((row) => row.status === status)
  // `found70` is 1 if the day has a `NON_CDL_DAY` row, even beside a `SHORT_HAUL_DAY` row. It is 0
  // for the latter alone and -1 for neither, so 0 doesn't mean that nothing was found.
  return {
    items: rows.filter(isDutyRow).map((row) => logItem(row, moves, surroundings)),
    violations: rows.filter(isViolationRow).map((row) => violation(row, surroundings)),
    specialMove: moves.map(span),
    border: rows.filter(isBorderRow).map(span),
    fuelItems: rows.filter(({ status }) => status === FUEL).map(fuelItem),
    elogInspItems: rows
      .filter(({ status }) => INSPECTIONS.includes(status))
      .map((row) => inspectionItem(row, surroundings.inspections)),
    logIsSigned: has(CERTIFIED),
    found70: has(NON_CDL_DAY) ? 1 : has(SHORT_HAUL_DAY) ? 0 : -1,
    found300: movedHours(rows, HOURS_DEFERRED),
    found310: movedHours(rows, HOURS_MADE_UP),
  }
}

const span = ({ status, starttime, endtime, reason }: ElogRow): LogSpan => ({
  status,
  startTime: starttime,
  endTime: endtime,
  reason,
})

function logItem(row: ElogRow, moves: ElogRow[], { countsWaitTime }: Surroundings): LogItem {
  // The cast holds because `dayView` passes in rows that `isDutyRow` let through. `withExemptions`
  // later looks this status up in a table that has the four duties and nothing else.
  const status = row.status as Duty
  const authority = getAuthority(row.authority)
  // A move is matched to the duty by its start; its end plays no part. If several match, the last
  // in row order counts, and if none does, type and start time are both 0.
  const move = moves.findLast(({ starttime }) => isAt(starttime)(row))
  return {
    ...span(row),
    status,
    exemptStatus: status,
    lat: row.lat,
    lon: row.lon,
    city: row.city ?? '',
    state: row.state ?? '',
    cityDist: row.citydist ?? '',
    odometer: row.odometer,
    moveType: move?.status ?? 0,
    moveTypeStartTime: move?.starttime ?? 0,
    violation: row.violation ?? '',
    eventstatus: row.eventstatus,
    assetid: row.assetid,
    authority: row.authority ?? '',
    manualExemption: authority.manAgExempt,
    mile100ManualExemption: authority.mile100ManualExemption,
    waitTime: countsWaitTime ? authority.waitTime : '',
    restBreakOnDuty: authority.fhExempt,
    // `exemptTime.ts` changes these two, and `exemptStatus`, where an exemption covers the duty.
    agExempt: false,
    short100Exempt: false,
  }
}

/**
 * `country` tells whose rules were broken and follows from the row's status, not from the place.
 * Where the driver was is asked separately for the start and the end, as he may have crossed the
 * border in between.
 */
const violation = (row: ElogRow, { countryOf }: Surroundings): Violation => ({
  desc: row.violation ?? '',
  startViolation: row.starttime,
  endViolation: row.endtime,
  reason: row.reason,
  country: row.status === US_VIOLATION ? US_RULES : CANADIAN_RULES,
  countryLocationStart: countryOf(row, row.starttime),
  countryLocationEnd: countryOf(row, row.endtime),
})

const fuelItem = (row: ElogRow): FuelItem => ({
  startTime: row.starttime,
  endTime: row.endtime,
  city: row.city ?? '',
  state: row.state ?? '',
  odometer: row.odometer,
  assetid: row.assetid,
})

/** The log row tells what was inspected, and when. The day's summary tells what the driver wrote about it. */
function inspectionItem(row: ElogRow, inspections: DayInspection[]): InspectionItem {
  // The summary may have no entry for this row. The inspection is still listed then, with empty
  // texts and a null `assetID2`.
  const entry = inspections.find(isEntryOf(row))
  const { startTime, endTime, status } = span(row)
  return {
    row,
    status,
    startTime,
    endTime,
    inspectionTime: timeOf(row),
    odometer: row.odometer,
    defects: wholeNumber(row.defects) ?? 0,
    inspectionassetid: row.inspectionassetid ?? 0,
    assetID2: entry?.AssetID2 ?? null,
    trailername: entry?.TrailerName ?? '',
    comment: entry?.Comment ?? '',
    ...cityAndState(entry?.Location ?? ''),
    lat: entry?.Lat ?? '',
    lon: entry?.Lon ?? '',
    resolution: row.resolution ?? '',
    resolvedBy: row.resolvedby ?? '',
    parts: row.parts ?? '',
  }
}

/** Splits "Joplin, MO". A text without a comma is a state. */
function cityAndState(location: string): { city: string; state: string } {
  // "Joplin, MO" gives the city "Joplin" and the state "MO". Parts after a second comma are
  // dropped.
  const [first, second] = location.split(',').map((part) => part.trim())
  return second === undefined ? { city: '', state: first } : { city: first, state: second }
}
