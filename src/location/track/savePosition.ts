import { db } from '../../config/db.ts'
import { configNumber } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { tuning } from '../../core/build.ts'
import { record } from '../../core/record.ts'
import { SECOND } from '../../core/text/units.ts'
import { getHomeTimeZone } from '../../core/time/clock.ts'
import { getContinent } from '../../places/outlines.ts'
import type { Fix } from '../../platform/senses/position.ts'
import type { Duty } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'

export type TrackPosition = Fix & {
  /**
   * Where the position comes from: "A" the phone, "I" the engine device, "P" the device's stored records, "R" a restored track,
   * "F" a backup file, or the phone at the start of a run.
   */
  source: string
  /** Without these two, the route's truck and the present duty are stored. */
  assetid?: number | null
  duty?: Duty
}

/** If a position is stored, another one within this time isn't needed. */
const NEAR = 90 * SECOND

const INSERT_UNLESS_NEAR = `INSERT INTO gpslog
  (timestamp, lat, lon, src, timezone, accuracy, speed, bearing, currentduty, peopleid, assetid)
  SELECT ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?
  WHERE NOT EXISTS (SELECT 1 FROM gpslog WHERE peopleid = ? AND timestamp >= ? AND timestamp < ?)`

/** When the position was found that was added last, whose track it is in, and the latest position. */
const added = record(() => ({ peopleID: -1, at: 0, left: { at: 0 } as TrackPosition }))

/** Adds a position to the track, unless the track has one within a minute and a half. The last one before a silence is added, too. */
export async function saveGisPt(position: TrackPosition): Promise<void> {
  const peopleID = getPeopleID()
  const { at } = position
  const { left } = added
  const isSame = peopleID === added.peopleID
  if (isSame) added.left = { assetid: routeData.routeTractorID, ...position }
  // Most positions of a drive come soon after the last stored one. The database needn't be asked about them.
  if (isSame && Math.abs(at - added.at) < NEAR) return
  if (isSame && left.at > added.at && at - left.at >= NEAR) void saveLatLon(left)
  const stored = await saveGisPts([position])
  if (stored.ok && stored.value.some(({ rowsAffected }) => rowsAffected > 0))
    Object.assign(added, { peopleID, at })
}

/** The same for many positions. If one can't be stored, none is. */
export const saveGisPts = (positions: TrackPosition[]) =>
  db.writeAll(
    INSERT_UNLESS_NEAR,
    positions.filter(isBelievable).map((position) => {
      const { assetid = routeData.routeTractorID } = position
      return unlessWithin(NEAR, { ...position, assetid: assetid || 0 })
    }),
  )

const unlessWithin = (ms: number, position: TrackPosition) => [
  ...valuesOf(position),
  getPeopleID(),
  String(position.at - ms),
  String(position.at + ms),
]

/** Adds a position even if the track has one near it, but not twice. */
export const saveLatLon = async (position: TrackPosition) =>
  isBelievable(position) && db.write(INSERT_UNLESS_NEAR, unlessWithin(1, position))

/** Whether the position lies in North America, and isn't too inexact. */
export const isBelievable = ({ lat, lon, accuracyMeters }: Fix) =>
  accuracyMeters < tuning.worstAccuracy && getContinent(lat, lon) !== 'None'

/** Whether a stored time is later than the clock and the `latest` position. It is wrong, and would count as the newest for a long time. */
export const isMisdated = (at: number, latest: Fix) => at > Math.max(Date.now(), latest.at)

const valuesOf = ({ at, lat, lon, source, assetid, duty, ...fix }: TrackPosition) => [
  String(at),
  lat,
  lon,
  source,
  getHomeTimeZone(),
  String(fix.accuracyMeters),
  String(fix.speedMetersPerSecond ?? 0),
  String(fix.headingDegrees ?? 0),
  String(duty ?? configNumber('CURRENT_DUTY')),
  getPeopleID(),
  assetid ?? null,
]
