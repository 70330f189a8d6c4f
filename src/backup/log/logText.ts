// The log as text. Each row is a line of JSON. The first line of a backup tells the name of its file.
import { fromJson, isNumber } from '../../core/values.ts'
import { NO_ZONE, newRow } from '../../elog/rows/newRow.ts'
import type { ElogRow, NewElogRow } from '../../records/log/elogRow.ts'
import { numberOrNull, objectOf, textOf, wholeOf } from '../../server/fields.ts'
import { instant } from '../../server/reader.ts'

const NAME_MARK = 'ELOG_FILE_NAME'

export const headerLine = (name: string) => `${JSON.stringify({ [NAME_MARK]: name })}\n`

/** The columns as they are stored. For people who read the file, the times stand there as dates, too. */
export function lineOf({ rowid, ...columns }: ElogRow): string {
  const { logdate, starttime, endtime } = columns
  const dates = {
    logdatestr: new Date(logdate),
    starttimestr: new Date(starttime),
    endtimestr: new Date(endtime),
  }
  return `${JSON.stringify({ ...dates, ...columns })}\n`
}

/** The name of a backup as its first line tells it. The file may have been copied and renamed since. */
export function nameIn(text: string): string | undefined {
  const [first] = text.split('\n', 1)
  return first.includes(NAME_MARK) ? textOf(objectOf(fromJson(first))[NAME_MARK]) : undefined
}

/** The driver of a backup, by its name: 1204 for `elogs-1204-20260610.txt`. */
export function personIn(name: string): number | undefined {
  const fields = name.split('-')
  return fields.length >= 3 && isNumber(fields[1]) ? Number(fields[1]) : undefined
}

/** The rows in the file's order; those without a driver are `owner`'s. Undefined if a line is no row: the file is damaged, or no log. */
export function rowsIn(text: string, owner: number): NewElogRow[] | undefined {
  const lines = text.split('\n').slice(nameIn(text) === undefined ? 0 : 1)
  const rows = lines.filter(tellsSomething).map((line) => rowOf(objectOf(fromJson(line)), owner))
  return rows.every((row) => row !== undefined) ? rows : undefined
}

const tellsSomething = (line: string) => !['', 'undefined'].includes(line.trim())

const ESSENTIAL = ['logdate', 'status', 'starttime', 'endtime']

function rowOf(fields: Record<string, unknown>, owner: number): NewElogRow | undefined {
  if (!ESSENTIAL.every((name) => isNumber(fields[name]))) return undefined
  const [logdate, status, starttime, endtime] = ESSENTIAL.map((name) => Number(fields[name]))
  if (!Number.isInteger(status) || status < 0) return undefined
  return {
    ...newRow({ logdate, status, starttime, endtime }),
    peopleid: numberOrNull(fields.peopleid) ?? owner,
    eventstatus: wholeOf(fields.eventstatus),
    lat: textOrNull(fields.lat),
    lon: textOrNull(fields.lon),
    city: textOrNull(fields.city),
    state: textOrNull(fields.state),
    inspectiontime: instant(fields.inspectiontime)?.toString() ?? null,
    defects: textOrNull(fields.defects),
    violation: textOrNull(fields.violation),
    reason: textOrNull(fields.reason) ?? '',
    odometer: numberOrNull(fields.odometer),
    assetid: numberOrNull(fields.assetid),
    inspectionassetid: numberOrNull(fields.inspectionassetid),
    resolvedby: textOrNull(fields.resolvedby),
    resolution: textOrNull(fields.resolution),
    parts: textOrNull(fields.parts),
    timezone: numberOrNull(fields.timezone) ?? NO_ZONE,
    forceoff: wholeOf(fields.forceoff),
    authority: textOrNull(fields.authority),
    driveodomedit: wholeOf(fields.driveodomedit),
    citydist: textOrNull(fields.citydist),
  }
}

/** Some versions of the app wrote "null" as a text. */
function textOrNull(value: unknown): string | null {
  const isNothing = value === undefined || value === null || /^null$/i.test(String(value))
  return isNothing ? null : textOf(value)
}
