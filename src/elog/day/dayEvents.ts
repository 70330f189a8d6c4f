import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { summaryOf } from '../../records/log/eldSummaryObj.ts'
import type { EventlogRow } from '../../records/rows/log/eventlog.ts'
import { AUDIT_NOTE, LOG_EDIT } from '../events/eldEvents.ts'

export type DayEvent = {
  eventTime: number
  logDate: number
  type: number
  msg: string
  lat: string | null
  lon: string | null
}

const EVENTS = 'SELECT * FROM eventlog WHERE peopleid = ? AND logdate = ? AND eventtype <> ? ORDER BY rectime'

/** The events of a log day that an officer may read, without the marks "(E1)" and "(E2)" that some texts have. */
export async function getEventsForDate(day: number): Promise<DayEvent[]> {
  const rows = await db.read<EventlogRow>(EVENTS, [getPeopleID(), day, AUDIT_NOTE])
  return rows.map(({ rectime, logdate, eventtype, msg, lat, lon }) => ({
    eventTime: rectime,
    logDate: logdate,
    type: eventtype,
    msg: msg.replaceAll("'", '').replace(' (E1)', '').replace(' (E2)', ''),
    lat,
    lon,
  }))
}

/** The day's certifications, with the truck of that day. */
export async function getCertEventsForDate(day: number): Promise<(DayEvent & { assetId: number })[]> {
  const events = await getEventsForDate(day)
  const assetId = summaryOf(day)?.RouteTractorID ?? 0
  return events
    .filter(({ type, msg }) => type === LOG_EDIT && msg.startsWith('Certifying Log for'))
    .map((event) => ({ ...event, assetId }))
}
