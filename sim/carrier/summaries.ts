/*
 * Sums up a driver's log days for the phone, from today back over two weeks. Each summary joins
 * the day's log rows with what the driver has declared, and falls back on his usual equipment
 * where he has declared nothing. The same summaries serve as rows or, joined by commas, as one
 * line of text a day. Everything is worked out anew on each call, and nothing is changed.
 */
import { dayDelta, setToMidnightTz } from '../../src/core/time/clock.ts'
import { CERTIFIED, DRIVING } from '../../src/records/log/elogRow.ts'
import { type Call, numberOf } from './call.ts'
import type { Asset, Driver } from './company.ts'
import { declaredFor, type Row, rowsOfDay } from './holdings.ts'
import { inspectionOf } from './inspections.ts'
import { routeID } from './route/routeDays.ts'

const DAYS = 15
/**
 * Rows with these duty statuses are passed to `inspectionOf`; the others don't appear among the
 * day's inspections.
 */
const INSPECTIONS = [6, 7, 8, 9, 101, 102]

/** Today and the 14 days before it. */
const lastDays = ({ now, zone }: Call) =>
  Array.from({ length: DAYS }, (_, back) => dayDelta(setToMidnightTz(now, zone), -back, zone))

export const summariesOf = (call: Call) => lastDays(call).map((day) => summaryOf(call, day))

/** What the carrier shows of a log day. */
export function summaryOf(call: Pick<Call, 'carrier' | 'driver' | 'zone'>, day: number): Row {
  const { carrier, driver, zone } = call
  // A driver without logs gets an empty day: no inspections, a driving count of 0, and null for
  // odometers that he hasn't declared.
  const rows = rowsOfDay(carrier.logs[driver.id] ?? [], day, zone)
  // The bare declaration is needed beside `declaredOf`, which leaves out the odometers and the
  // time of certification.
  const record = declaredFor(carrier, driver.id, day)
  const declared = declaredOf(call, day)
  const tractor = carrier.assets.find(({ ID }) => ID === declared.TRACTORID)
  // A signature tells the odometer at which the driver signed, days later perhaps.
  const read = rows.filter(
    ({ ODOMETER, ASSETID, DUTYSTATUS }) =>
      ODOMETER && ASSETID === declared.TRACTORID && DUTYSTATUS !== CERTIFIED,
  )
  // Fields below the spread override it. A declared odometer wins, even 0; otherwise the truck's
  // first and last readings count, so rows at 1000, 1100 and 1250 give 1000 and 1250. The license
  // uses `||` because an undeclared one is an empty text, which `??` would keep.
  return {
    ...declared,
    ROUTEDAY: day,
    LOGID: routeID(driver, day),
    STARTODOMETER: record.STARTODOMETER ?? read[0]?.ODOMETER ?? null,
    ENDODOMETER: record.ENDODOMETER ?? read.at(-1)?.ODOMETER ?? null,
    EDITEDODOMETER: numberOf(record.EDITEDODOMETER),
    TRACTORLICENSE: declared.TRACTORLICENSE || tractor?.LP || '',
    INSPECTIONS: rows
      .filter((row) => INSPECTIONS.includes(row.DUTYSTATUS))
      .map((row) => inspectionOf(carrier, row)),
    FMCSAAUTH: `SRF${routeID(driver, day)}`,
    DRIVINGDUTYCOUNT: rows.filter((row) => row.DUTYSTATUS === DRIVING).length,
    CDT: record.certifiedAt ?? 0,
    PFA: driversOf(carrier.drivers, tractor),
    LI: [],
  }
}

/** What the driver has declared for the day. Where he has said nothing, it is his usual truck, trailer and co-driver. */
function declaredOf({ carrier, driver }: Pick<Call, 'carrier' | 'driver'>, day: number) {
  const declared = declaredFor(carrier, driver.id, day)
  // A declared 0 isn't replaced by the usual co-driver, since `??` falls back only on null or
  // undefined. An id that no driver has gives an empty name.
  const coDriver = numberOf(declared.CODRIVERID ?? driver.coDriver)
  // TRAILERID is a list of one, which joins into a manifest line as a single field.
  return {
    TRACTORID: numberOf(declared.TRACTORID ?? driver.truck),
    TRACTORLICENSE: String(declared.TRACTORLICENSE ?? ''),
    TRUCKNUMBER: String(declared.TRUCKNUMBER ?? ''),
    TRAILERID: [numberOf(declared.TRAILERID ?? driver.trailer)],
    TRAILERLICENSE: String(declared.TRAILERLICENSE ?? ''),
    LTETRAILERNUMBER: String(declared.LTETRAILERNUMBER ?? ''),
    CODRIVERID: coDriver,
    CODRIVERNAME: carrier.drivers.find(({ id }) => id === coDriver)?.name ?? '',
    ROUTETRACKINGID: String(declared.ROUTETRACKINGID ?? driver.document),
    STARTODOMETERAOBRD: numberOf(declared.STARTODOMETERAOBRD),
    ENDODOMETERAOBRD: numberOf(declared.ENDODOMETERAOBRD),
    DEV: String(declared.DEV ?? ''),
  }
}

/**
 * Goes by the drivers' usual truck, not by what they have declared for the day.
 */
const driversOf = (drivers: Driver[], tractor: Asset | undefined) =>
  drivers.filter(({ truck }) => truck === tractor?.ID).map(({ id }) => id)

/** A line a log day, its fields in the order in which the phone counts them. */
export const manifestsOf = (call: Call): string =>
  summariesOf(call)
    .map((day) =>
      [
        day.ROUTEDAY,
        day.STARTODOMETERAOBRD,
        day.ENDODOMETERAOBRD,
        day.STARTODOMETER,
        day.ENDODOMETER,
        day.EDITEDODOMETER,
        day.LTETRAILERNUMBER,
        day.TRACTORID,
        day.TRACTORLICENSE,
        day.TRAILERID,
        day.CODRIVERID,
        day.CODRIVERNAME,
        day.ROUTETRACKINGID,
        day.LOGID,
        day.FMCSAAUTH,
        day.TRUCKNUMBER,
        0,
      ].join(','),
    )
    .join('\r')
