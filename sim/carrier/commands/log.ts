import {
  DOWNLOAD_ELD_TO_DEVICE,
  GET_ALL_MANIFEST,
  GET_ELD_SUMMARY,
  GET_ELOG_SNAPSHOT,
  GET_ELOG_SNAPSHOT_LIST,
  SEND_ELD_LOG,
} from '../../../src/core/commands.ts'
import { dayDelta, setToMidnightTz } from '../../../src/core/time/clock.ts'
import { CERTIFIED } from '../../../src/records/log/elogRow.ts'
import { type Call, type Handler, listOf, numberOf } from '../call.ts'
import { declare, declaredFor, rowsOfDay } from '../holdings.ts'
import type { LogRow } from '../logRow.ts'
import { manifestsOf, summariesOf } from '../summaries.ts'

const logOf = ({ carrier }: Call, person: number) => carrier.logs[person] ?? []

/** Stores a log day as a whole: rows that the phone no longer has are gone here, too. */
function storeDay(call: Call): ReturnType<Handler> {
  const { fields, carrier, zone, now } = call
  const person = numberOf(fields.PEOPLEID)
  if (person !== 0 && person !== call.driver.id) return 'This log belongs to another driver.'
  const sent = listOf(fields.ELDLIST) as LogRow[]
  if (sent.length === 0) return 'An empty log.'

  const day = setToMidnightTz(sent[0].STARTTIME, zone)
  const summaries = numberOf(fields.FORCE_GET_SUMMARY) ? { ELDSUMMARY: summariesOf(call) } : {}
  const before = rowsOfDay(logOf(call, person), day, zone)
  if (tellsOfficeEdits(call, person, day)) return { ELDLIST: before, FORCE_OFF: 1, ...summaries }

  carrier.restorePoints[person] = [...(carrier.restorePoints[person] ?? []), { at: now, day, rows: before }]
  carrier.logs[person] = [...logOf(call, person).filter((row) => !before.includes(row)), ...sent].sort(
    (first, second) => first.STARTTIME - second.STARTTIME,
  )
  noteCertification(call, day, sent)
  return { ELDLIST: sent, ...summaries }
}

/**
 * Whether the office has changed this day, and the phone doesn't know it yet. After this call it counts as told. The edits
 * are kept as spans of time, not as days: the driver may have got another home terminal, whose days begin elsewhere.
 */
function tellsOfficeEdits({ carrier, zone }: Call, person: number, day: number): boolean {
  const end = dayDelta(day, 1, zone)
  const edits = carrier.officeEdits[person] ?? []
  const isOfDay = ({ from, until }: (typeof edits)[number]) => from < end && day < until
  const around = edits.filter(isOfDay).flatMap(({ from, until }) => [
    { from, until: day },
    { from: end, until },
  ])
  const untold = [...edits.filter((edit) => !isOfDay(edit)), ...around]
  carrier.officeEdits[person] = untold.filter(({ from, until }) => from < until)
  return edits.some(isOfDay)
}

function noteCertification({ carrier, driver, now }: Call, day: number, rows: LogRow[]): void {
  const isCertified = rows.some((row) => row.DUTYSTATUS === CERTIFIED)
  const { certifiedAt = now } = declaredFor(carrier, driver.id, day)
  declare(carrier, driver.id, day, { certifiedAt: isCertified ? certifiedAt : undefined })
}

/** Sends the log days that the phone asks for, and those of which it has other rows than the carrier. */
function sendLog(call: Call): ReturnType<Handler> {
  const { fields, zone, now, driver } = call
  const start = setToMidnightTz(numberOf(fields.START_REQUEST_DATE) || now, zone)
  const wanted = Array.isArray(fields.DAYS_REQUESTED) ? fields.DAYS_REQUESTED : []
  const sums = Array.isArray(fields.ELDCHECKSUM) ? fields.ELDCHECKSUM : []

  const ELDLIST = Array.from({ length: 15 }, (_, back) => 14 - back).flatMap((back) => {
    const rows = rowsOfDay(logOf(call, driver.id), dayDelta(start, -back, zone), zone)
    const sum = rows.reduce((total, row) => total + row.STARTTIME + row.DUTYSTATUS, 0)
    return wanted.includes(back) || sum !== sums[back] ? rows : []
  })
  return { ELDLIST, ELDSUMMARY: summariesOf(call) }
}

const restorePointsOf = ({ carrier, driver, fields }: Call) =>
  (carrier.restorePoints[driver.id] ?? []).filter(({ day }) => day === numberOf(fields.LOGDATE))

export const LOG_COMMANDS: Record<number, Handler> = {
  [SEND_ELD_LOG]: storeDay,
  [DOWNLOAD_ELD_TO_DEVICE]: sendLog,
  [GET_ELD_SUMMARY]: (call) => ({ ELDSUMMARY: summariesOf(call) }),
  [GET_ALL_MANIFEST]: (call) => ({ MANIFEST: manifestsOf(call) }),
  [GET_ELOG_SNAPSHOT_LIST]: (call) => ({
    SNAPSHOTS: restorePointsOf(call).map(({ at }, index) => ({
      ID: index + 1,
      T: at,
      TStr: new Date(at).toISOString(),
    })),
  }),
  [GET_ELOG_SNAPSHOT]: (call) => {
    const point = restorePointsOf(call).find(({ at }) => at === numberOf(call.fields.SNAPSHOTTIME))
    return point ? { ELDLIST: point.rows } : 'There is no such restore point.'
  },
}
