import { GET_DAY_GPS_FROM_SERVER, RESTORE_GPS_FROM_SERVER, SEND_GPS_PTS } from '../../../src/core/commands.ts'
import { MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { metersBetween } from '../../../src/platform/tracker/metersBetween.ts'
import { DRIVING, ON_DUTY } from '../../../src/records/log/elogRow.ts'
import { type Call, type Handler, numberOf, type Visit } from '../call.ts'
import type { Driver } from '../company.ts'
import { type Holdings, keep, type Row } from '../holdings.ts'
import { clockText } from '../route/routeDays.ts'

/**
 * One position of the phone's tracker: latitude, longitude, time, heading, battery level, charging. With a driver's wrong key it isn't
 * stored. Where nobody is signed in, it is kept for person 0.
 */
function takePosition({ fields, carrier }: Visit): Row {
  const [, key, person] = String(fields.K).split(',')
  const driver = carrier.drivers.find(({ id }) => id === Number(person))
  if (driver && driver.key !== key) return {}

  const [lat, lon, time, heading] = Array.isArray(fields.location) ? fields.location : []
  const at = Date.parse(String(time)) || numberOf(time)
  const { p } = fields
  keep(carrier, 'positions', { PEOPLEID: driver?.id ?? 0, at, lat, lon, heading, p }, ['at', 'PEOPLEID'])
  const isCalledUp = driver !== undefined && carrier.calledUp.includes(driver.id)
  const drives = carrier.tellsWhoDrives && driver ? { S: `11,,,${isColleagueDriving(carrier, driver)}` } : {}
  return { ...carrier.positionReply, ...drives, ...(isCalledUp && { UpdateJobs: 1 }) }
}

/** By the last duty that the carrier has heard of the co-driver. */
function isColleagueDriving({ logs }: Holdings, { coDriver }: Driver): 0 | 1 {
  const duties = (logs[coDriver] ?? []).filter(({ DUTYSTATUS }) => DUTYSTATUS <= ON_DUTY)
  const last = duties.toSorted((one, other) => one.STARTTIME - other.STARTTIME).at(-1)
  return last?.DUTYSTATUS === DRIVING ? 1 : 0
}

const trackOf = ({ carrier, fields }: Call, from: number, to: number) =>
  (carrier.received.positions ?? [])
    .filter((row) => row.PEOPLEID === numberOf(fields.PEOPLEID))
    .filter(({ at }) => numberOf(at) >= from && numberOf(at) < to)

/** Adds speeds, in m/s. Phones don't send them: they follow from the way since the position before. */
function withSpeeds(track: Row[]): Row[] {
  const point = ({ lat, lon }: Row) => ({ lat: numberOf(lat), lon: numberOf(lon) })
  return track.map((row, index) => {
    const before = track[index - 1] ?? row
    const seconds = (numberOf(row.at) - numberOf(before.at)) / SECOND
    return { ...row, speed: seconds && metersBetween(point(before), point(row)) / seconds }
  })
}

const minuteOf = ({ at }: Row) => Math.floor(numberOf(at) / MINUTE)
const POINTS_A_REPLY = 100

/** Positions older than those on the phone: the newest 100 of them, one a minute, and how many there are in all. */
function restoreTrack(call: Call): Row {
  const track = withSpeeds(trackOf(call, 0, numberOf(call.fields.MIN_GPS_TIME)))
  const points = track.filter((row, index) => index === 0 || minuteOf(row) !== minuteOf(track[index - 1]))
  const lineOf = ({ at, lat, lon, speed, heading }: Row) =>
    [clockText(numberOf(at), call.zone), lat, lon, numberOf(speed).toFixed(1), heading].join(',')
  return {
    GPS: points.slice(-POINTS_A_REPLY).map(lineOf).join('\r'),
    GPS_RECS_REMAINING: points.length,
  }
}

/** A position, in the form in which the phone writes its own backups. */
const backupLine = ({ PEOPLEID, at, lat, lon, heading, speed }: Row) =>
  [0, 0, heading, 0, lat, lon, PEOPLEID, speed, 'R', at, 0].join(',')

/** Need no sign-in. */
export const OPEN_POSITIONS: Record<number, Handler<Visit>> = {
  [SEND_GPS_PTS]: takePosition,
}

export const POSITION_COMMANDS: Record<number, Handler> = {
  [RESTORE_GPS_FROM_SERVER]: restoreTrack,
  [GET_DAY_GPS_FROM_SERVER]: (call) => ({
    GPSRECS: withSpeeds(
      trackOf(call, numberOf(call.fields.START_GPS_TIME), numberOf(call.fields.END_GPS_TIME)),
    )
      .map(backupLine)
      .join('\r'),
  }),
}
