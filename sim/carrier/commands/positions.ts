import { calendarOf } from '../../../src/core/clock.ts'
import {
  GET_DAY_GPS_FROM_SERVER,
  GET_UNASSIGNED_DRIVING,
  RESTORE_GPS_FROM_SERVER,
  SEND_GPS_PTS,
} from '../../../src/core/commands.ts'
import { type Call, type Handler, numberOf, type Visit } from '../call.ts'
import { keep, type Row } from '../holdings.ts'

/** One position of the phone's tracker: latitude, longitude, time, heading, battery level, charging. */
function takePosition({ fields, carrier }: Visit): Row {
  const [, key, person] = String(fields.K).split(',')
  const driver = carrier.drivers.find(({ id }) => id === Number(person))
  if (driver && driver.key !== key) return {}

  const [lat, lon, time, heading] = Array.isArray(fields.location) ? fields.location : []
  const at = Date.parse(String(time)) || numberOf(time)
  const { p } = fields
  keep(carrier, 'positions', { PEOPLEID: driver?.id ?? 0, at, lat, lon, heading, p }, ['PEOPLEID', 'at'])
  return carrier.positionReply
}

const trackOf = ({ carrier, fields }: Call, from: number, to: number) =>
  (carrier.received.positions ?? [])
    .filter((row) => row.PEOPLEID === numberOf(fields.PEOPLEID))
    .filter(({ at }) => numberOf(at) >= from && numberOf(at) < to)

const twoDigits = (number: number) => String(number).padStart(2, '0')

function pointLine({ zone }: Call, row: Row): string {
  const { year, month, day, hour, minute, second } = calendarOf(numberOf(row.at), zone)
  const time = `${[year, month, day].map(twoDigits).join('-')} ${[hour, minute, second].map(twoDigits).join(':')}`
  return [time, row.lat, row.lon, 0, row.heading].join(',')
}

/** As the phone writes its own position backups. */
const backupLine = ({ PEOPLEID, at, lat, lon, heading }: Row) =>
  [0, 0, heading, 0, lat, lon, PEOPLEID, 0, 'R', at, 0].join(',')

export const OPEN_POSITIONS: Record<number, Handler<Visit>> = {
  [SEND_GPS_PTS]: takePosition,
}

export const POSITION_COMMANDS: Record<number, Handler> = {
  [RESTORE_GPS_FROM_SERVER]: (call) => ({
    GPS: trackOf(call, 0, numberOf(call.fields.MIN_GPS_TIME))
      .map((row) => pointLine(call, row))
      .join('\r'),
    GPS_RECS_REMAINING: 0,
  }),
  [GET_DAY_GPS_FROM_SERVER]: (call) => ({
    GPSRECS: trackOf(call, numberOf(call.fields.START_GPS_TIME), numberOf(call.fields.END_GPS_TIME))
      .map(backupLine)
      .join('\r'),
  }),
  [GET_UNASSIGNED_DRIVING]: () => ({ UDRIVE: [] }),
}
