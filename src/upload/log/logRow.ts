import { configNumber } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { cleanReason } from '../../core/text/texts.ts'
import { DAY_UNIX } from '../../core/text/units.ts'
import { isDST, offsetAt } from '../../core/time/clock.ts'
import { withText } from '../../elog/nameTown.ts'
import { getAuthority } from '../../elog/rows/authority.ts'
import { HEARD } from '../../elog/rows/heard.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import { nameLocation, UNIDENTIFIED_LOCATION } from '../../places/locationText.ts'
import type { ElogRow, NewElogRow } from '../../records/log/elogRow.ts'
import { listOf, numberOf, numberOrNull, objectOf, textOf, wholeOf } from '../../server/fields.ts'
import { fields, instant, such, whole } from '../../server/reader.ts'
import type { Reply } from '../../server/request.ts'

/** A log row in the form in which it is sent. A missing value is sent as 0. */
export const toServer = (row: ElogRow): Reply => ({
  DUTYSTATUS: row.status,
  STARTTIME: row.starttime,
  ENDTIME: row.endtime,
  STR_STARTTIME: new Date(row.starttime).toISOString(),
  STR_ENDTIME: new Date(row.endtime).toISOString(),
  LAT: row.lat ?? 0,
  LON: row.lon ?? 0,
  CITY: row.city ?? 0,
  STATE: row.state ?? 0,
  INSPECTIONTIME: row.inspectiontime ?? 0,
  DEFECTS: row.defects ?? 0,
  VIOLATION: row.violation ?? 0,
  REASON: cleanReason(row.reason) ?? 0,
  LiteVer: build.liteVer,
  DST: isDST(),
  DST_NOT_USED: configNumber('AZ_TIME_ZONE'),
  TIMEZONE: -offsetAt(row.starttime),
  ODOMETER: row.odometer ?? 0,
  ASSETID: row.assetid ?? 0,
  INSPECTION_ASSETID: row.inspectionassetid ?? 0,
  EVENT_STATUS: wholeOf(row.eventstatus),
  FORCE_OFF: wholeOf(row.forceoff),
  DRIVE_ODOM_EDIT: wholeOf(row.driveodomedit),
  AUTHORITY: row.authority ?? 0,
})

/** A row without one of these tells nothing. None is longer than a day, as midnight cuts it. */
const essentials = such(
  fields({ DUTYSTATUS: such(whole, (status) => status >= 0), STARTTIME: instant, ENDTIME: instant }),
  ({ STARTTIME, ENDTIME }) => STARTTIME <= ENDTIME && ENDTIME - STARTTIME < 2 * DAY_UNIX,
)

/** The server's copy in the form in which the phone stores it. The server may list a row twice. */
export const storedRows = (list: unknown): NewElogRow[] => [
  ...new Map(
    listOf(list)
      .flatMap((sent) => storedRow(sent) ?? [])
      .map((row) => [entryOf(row), row]),
  ).values(),
]

/** Undefined if the row tells nothing. */
export function storedRow(sent: unknown): NewElogRow | undefined {
  const essential = essentials(sent)
  if (!essential) return undefined
  const row = objectOf(sent)
  const authority = saidIn(row.AUTHORITY)
  const isNowhere = numberOf(row.LAT) === 0 && numberOf(row.LON) === 0
  return {
    ...newRow({ status: essential.DUTYSTATUS, starttime: essential.STARTTIME, endtime: essential.ENDTIME }),
    uploaded: HEARD,
    lat: textOf(row.LAT),
    lon: textOf(row.LON),
    city: saidIn(row.CITY),
    state: saidIn(row.STATE),
    inspectiontime: instant(row.INSPECTIONTIME)?.toString() ?? null,
    defects: saidIn(row.DEFECTS) || null,
    violation: saidIn(row.VIOLATION),
    reason: saidIn(row.REASON).trim(),
    odometer: numberOrNull(row.ODOMETER),
    assetid: numberOrNull(row.ASSETID),
    inspectionassetid: wholeOf(row.INSPECTION_ASSETID),
    eventstatus: wholeOf(row.EVENT_STATUS),
    resolution: saidIn(row.RESOLUTION),
    resolvedby: saidIn(row.RESOLVEDBY),
    parts: saidIn(row.PARTS),
    driveodomedit: wholeOf(row.DRIVE_ODOM_EDIT),
    authority,
    citydist: getAuthority(authority).direction || (isNowhere ? UNIDENTIFIED_LOCATION : ''),
  }
}

const entryOf = ({ status, starttime, endtime, violation, inspectiontime, inspectionassetid }: NewElogRow) =>
  [status, starttime, endtime, violation, inspectiontime, inspectionassetid].join()

/** Names the row's place anew, because the office may have changed its position. */
export const withPlaceNamed = async (row: NewElogRow) =>
  withText(row, await nameLocation(Number(row.lat), Number(row.lon)))

/** The server sends 0 for an empty text. */
const saidIn = (value: unknown) => (value === 0 ? '' : textOf(value))
