import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { withoutQuotes } from '../../core/text/texts.ts'
import { getMidnight } from '../../core/time/clock.ts'
import type { SqlValue, Statement } from '../../platform/storage/database.ts'
import { malfunctions } from '../../records/engine/malfunctions.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { getCurrentOdometer, routeData } from '../../records/route/routeData.ts'

export const MALFUNCTION = 2
export const LOG_EDIT = 3
export const MANIFEST_EDIT = 4
export const APP_EVENT = 5
export const HARD_STOP = 6
/** Never shown to an officer. */
export const AUDIT_NOTE = 99

type Edit = {
  /** If not given, `LOG_EDIT`. */
  type?: number
  /** Any time of the event's log day. If not given, today. */
  logDate?: number
  /** If not given, the signed-in driver. -1 before any driver is known. */
  peopleID?: number
}

/** Notes a change of the log, of the manifest or of the app's state. The column `freq` takes its details: only malfunctions repeat. */
export async function saveEldEdits(
  text: string,
  { eventDetails = '', ...edit }: Edit & { eventDetails?: string } = {},
): Promise<void> {
  deviceLog(`saveEldEdits: ${text}`)
  await db.transact([insertEvent({ ...editRow(text, edit), freq: withoutQuotes(eventDetails) })])
}

/**
 * The same event as a statement, for `alongside` of `changeDay`: change and event are stored together or not at all. `extramsg`: the
 * picture of a carrier official's signature.
 */
export const eldEdit = (text: string, { extramsg, ...edit }: Edit & { extramsg?: string } = {}): Statement =>
  insertEvent({ ...editRow(text, edit), ...(extramsg ? { extramsg } : { freq: '' }) })

/** The letter of a malfunction in which the log couldn't be recorded. */
const NOT_RECORDED = 'R'

type Malfunction = {
  /** The malfunction's letter or the diagnostic's digit in the officer's file. */
  eventCode: string
  /** In ms: for so long the same text isn't noted again. */
  freq: number
  logDate?: number
}

/** Notes a malfunction or data diagnostic of the log. False in the first seconds after the sign-in, and when the phone can't store it. */
export async function saveEldEvent(text: string, malfunction: Malfunction): Promise<boolean> {
  if (!malfunctions.startReportingEldEvents) return false
  const { eventCode, freq, logDate } = malfunction
  const event = insertEvent({
    ...editRow(text, { type: MALFUNCTION, logDate }),
    freq,
    // In the officer's file this malfunction has code 3, and all others have 1.
    diagcode: eventCode === NOT_RECORDED ? 3 : 1,
    eventcode: eventCode,
    assetid: routeData.routeTractorID,
    odometer: getCurrentOdometer(),
    enginehours: String(obdData.engineHours),
  })
  const noted = await db.transact([notedSince(text, Date.now() - freq), event])
  return noted.ok || noted.why === 'refused'
}

const notedSince = (text: string, time: number): Statement => ({
  sql: 'SELECT 1 FROM eventlog WHERE peopleid = ? AND eventtype = ? AND msg = ? AND rectime > ?',
  values: [getPeopleID(), MALFUNCTION, text, time],
  refuseWhenFound: true,
})

const editRow = (text: string, { type, logDate, peopleID }: Edit) => ({
  peopleid: peopleID ?? getPeopleID(),
  lat: String(lastPosition.lat),
  lon: String(lastPosition.lon),
  eventtype: type || LOG_EDIT,
  msg: text,
  uploaded: 0,
  logdate: getMidnight(logDate),
})

/** The server knows an event by the millisecond of its recording, so no two may have the same. An event takes the next free one. */
const FREE_TIME = `WITH RECURSIVE free(time) AS (
  SELECT ? UNION ALL SELECT time + 1 FROM free WHERE EXISTS (SELECT 1 FROM eventlog WHERE rectime = time)
) SELECT max(time) FROM free`

function insertEvent(event: Record<string, SqlValue>): Statement {
  const names = Object.keys(event)
  const places = names.map(() => '?').join(', ')
  return {
    sql: `INSERT INTO eventlog (rectime, ${names.join(', ')}) VALUES ((${FREE_TIME}), ${places})`,
    values: [Date.now(), ...Object.values(event)],
  }
}
