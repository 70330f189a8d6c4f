import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { SEND_EVENTLOG_DATA } from '../../core/commands.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import type { EventlogRow } from '../../records/rows/log/eventlog.ts'
import { getEditionAPI } from '../../server/hosts/addresses.ts'
import { request } from '../../server/request.ts'
import { uploader } from '../../server/uploader.ts'
import { unsentDays } from '../log/logDays.ts'
import { uploadELD } from '../log/logUpload.ts'
import { batchOf, changeSent, lineOf, storedOf } from './lines.ts'

type Event = Omit<EventlogRow, 'uploaded' | 'diagcode' | 'assetid' | 'odometer' | 'enginehours' | 'eventcode'>

const UNSENT = 'FROM eventlog WHERE uploaded = 0'
const WAITING = `${UNSENT} AND peopleid >= 0`
const NO_CHANGE_REQUEST = "ifnull(msg, '') NOT LIKE '%Log Change Request%'"
const BATCH = `SELECT rowid, peopleid, rectime, lat, lon, eventtype, msg, extramsg, freq, logdate
  ${WAITING} AND (? OR ${NO_CHANGE_REQUEST}) ORDER BY rowid LIMIT 30`

const events = uploader<Event[]>({
  async select() {
    // Most of the time no event waits.
    if ((await db.read(`SELECT 1 ${UNSENT} LIMIT 1`)).length === 0) return []
    await adoptEvents()
    const earlierDays = getPeopleID() > 0 ? await unsentDays(getPeopleID(), todayMidnight()) : []
    if (!earlierDays) return []
    // An event about a change to the log waits until the office has the changed day.
    const isLogSent = earlierDays.length === 0
    const rows = await db.read<Event>(BATCH, [Number(isLogSent)])
    if (rows.length > 0 && !isLogSent) void uploadELD('uploadEvents')
    return batchOf(rows)
  },
  send(rows) {
    const fields = { PEOPLEID: rows.at(-1)?.peopleid, DATAREC: rows.map(eventLine) }
    return request(SEND_EVENTLOG_DATA, fields, { url: getEditionAPI() })
  },
  acknowledge: (rows, reply) =>
    changeSent("UPDATE eventlog SET uploaded = 1, extramsg = ''", storedOf(rows, 'rectime', reply)),
})

/** Events from before the sign-in get the driver who is signed in now. */
async function adoptEvents(): Promise<void> {
  if (getPeopleID() > 0)
    await db.write('UPDATE eventlog SET peopleid = ? WHERE peopleid = -1', [getPeopleID()])
}

/** Sends the oldest 30 of the ELD events and audit notes that wait. */
export const uploadEventData = () => events.upload()

/** Like `uploadEventData`, but does nothing if only events about requests to change the log wait. */
export async function uploadNewEvents(): Promise<void> {
  const found = await db.read(`SELECT 1 ${WAITING} AND ${NO_CHANGE_REQUEST} LIMIT 1`)
  if (found.length > 0) await uploadEventData()
}

function eventLine(event: Event): string {
  const { peopleid, rectime, lat, lon, eventtype, msg, logdate } = event
  const message = String(msg).replaceAll("'", '').replaceAll(',', ' ')
  return lineOf([peopleid, rectime, lat, lon, eventtype, message, base64Of(detailOf(event)), logdate], ',')
}

/** The picture of an official's signature, or else the event's details. A hard stop's are a table, which needs its commas. */
function detailOf({ msg, extramsg, freq }: Event): string {
  if (extramsg !== null) return extramsg
  const detail = String(freq ?? '')
  return String(msg).includes('Hard Stop Detected') ? detail : detail.replaceAll(',', ' ')
}

/** The server reads each byte as a character. Characters that don't fit into a byte become "?". */
const base64Of = (text: string) => btoa(text.replace(/[\u{100}-\u{10ffff}]/gu, '?'))
