// What work leaves on a phone, beside the two weeks of log that a sign-in brings.
import { HOUR, MINUTE } from '../src/core/text/units.ts'
import { dayDelta, homeZoneOf } from '../src/core/time/clock.ts'

/** The simulated driver's. */
const CENTRAL = homeZoneOf(-6)
/** How many days the app keeps its positions, and the engine's events. */
const [POSITIONS, EVENTS] = [7, 31]
const SIGN_IN_BRINGS = 14
/** From when on a driver has which duty, in hours of his day. */
const DUTIES = [
  [0, 0],
  [6, 3],
  [6.5, 2],
  [10, 0],
  [10.5, 2],
  [14, 3],
  [15, 2],
  [17.5, 3],
  [18, 0],
]
const DRIVER = "(SELECT value FROM settings WHERE cfgid = 'PERSON_ID')"
const MINUTES = 'WITH RECURSIVE past(n) AS (SELECT ? UNION ALL SELECT n - 1 FROM past WHERE n > ?)'

/** After so many days, as statements for the app's database: log, positions, and the engine's records and events. */
export function workOf(days: number, now = Date.now()) {
  const minute = Math.floor(now / MINUTE) * MINUTE
  const since = (kept: number) => [Math.min(days, kept) * 1440, 1]
  return [
    ...Array.from({ length: Math.max(0, days - SIGN_IN_BRINGS) }, (_, place) =>
      logOf(dayDelta(now, -(SIGN_IN_BRINGS + 1 + place), CENTRAL)),
    ).flat(),
    {
      sql: `${MINUTES} INSERT INTO gpslog (peopleid, timestamp, lat, lon, src, accuracy, speed, bearing)
        SELECT ${DRIVER}, printf('%d', ${minute} - n * ${MINUTE}), 37.08, -94.51, 'A', '6', '24', '90' FROM past WHERE n % 2 = 0`,
      values: since(POSITIONS),
    },
    {
      sql: `${MINUTES} INSERT INTO periodic (peopleid, assetid, transtime, recordtime, firmware, uploaded, iosixstr)
        SELECT ${DRIVER}, 118, ${minute} - n * ${MINUTE}, ${minute} - n * ${MINUTE}, '300', 1,
          '700,0,' || (500000 - n) || '.5,5120.55,37.08,-94.51,0,90,9,310,0.9,1781092805,417,1' FROM past`,
      values: since(days),
    },
    {
      sql: `${MINUTES} INSERT INTO enginetrans (peopleid, assetid, type, transtime, recordtime, uploaded)
        SELECT ${DRIVER}, 118, n / 60 % 2, ${minute} - n * ${MINUTE}, ${minute} - n * ${MINUTE}, 1 FROM past WHERE n % 60 = 0`,
      values: since(EVENTS),
    },
    {
      sql: `${MINUTES} INSERT INTO eventlog (peopleid, rectime, eventtype, msg, uploaded)
        SELECT ${DRIVER}, ${minute} - n * ${MINUTE}, 2, 'Log Edit', 1 FROM past WHERE n % 30 = 0`,
      values: since(EVENTS),
    },
  ]
}

/** A certified log day, with its duties and the certification. */
function logOf(day: number) {
  const end = dayDelta(day, 1, CENTRAL)
  const rows = DUTIES.map(([hour, status], place) => {
    const until = DUTIES[place + 1]?.[0]
    return [day, status, day + hour * HOUR, until ? day + until * HOUR : end]
  })
  return [...rows, [day, 4, end - HOUR, end - HOUR]].map((values) => ({
    sql: `INSERT INTO elog (peopleid, logdate, status, starttime, endtime, eventstatus, uploaded, timezone, lat, lon, city, state, authority, citydist)
      VALUES (${DRIVER}, ?, ?, ?, ?, 1, 1, -5, '37.08', '-94.51', 'Joplin', 'MO', '1 mi N Joplin, MO -- ', '1 mi N Joplin, MO')`,
    values,
  }))
}
