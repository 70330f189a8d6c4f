// Each log day's positions have a file of their own, as the database keeps the track only for a week.
import { getPeopleID } from '../../config/signIn.ts'
import { MINUTE } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { getPtsForDate } from '../../location/track/pointList.ts'
import { saveGisPts, type TrackPosition } from '../../location/track/savePosition.ts'
import { appState } from '../../records/app/appState.ts'
import { restoreGPSDayFromServer } from '../../upload/positionDownload.ts'
import { getBackupFileList } from '../folder/backupFolder.ts'
import { dayFile, type Position, readPositions } from './positionFile.ts'
import { readBackup } from './restoreTrack.ts'
import { saveTrack } from './saveTrack.ts'

const APART = 2 * MINUTE

/** If the track has nothing of a log day that the driver looks at, it comes back from that day's file. */
export async function bringTrackOf(day: number): Promise<void> {
  const nextDay = dayDelta(day, 1)
  const points = await getPtsForDate(day)
  if (!points.some(({ ts }) => day <= ts && ts < nextDay)) await restoreTrackOf(day)
}

/** Puts the positions of a log day's file into the track. False if there is no file, or nothing in it. */
export async function restoreTrackOf(day: number): Promise<boolean> {
  if (appState.safeMode) return false
  const driver = getPeopleID()
  const text = await readBackup(dayFile(driver, day))
  const positions = thinned(readPositions(text), Date.now())
  // If the next driver has signed in meanwhile, the positions would go into his track.
  if (positions.length > 0 && driver === getPeopleID()) {
    await saveGisPts(positions.map(trackPositionOf))
    await getPtsForDate(todayMidnight(), { force: true })
  }
  return text !== ''
}

/** One position every two minutes, and none from the future. */
export function thinned(positions: Position[], now: number): Position[] {
  let latest = 0
  return positions.filter(({ timestamp }) => {
    const time = Number(timestamp)
    if (time >= now || Math.abs(time - latest) <= APART) return false
    latest = time
    return true
  })
}

/** "F" marks a position that comes from such a file. */
const trackPositionOf = ({ timestamp, lat, lon, ...row }: Position): TrackPosition => ({
  at: Number(timestamp),
  lat,
  lon,
  source: 'F',
  accuracyMeters: Number(row.accuracy),
  speedMetersPerSecond: Number(row.speed),
  headingDegrees: Number(row.bearing),
  assetid: row.assetid,
})

/** Writes the missing files of the last days, from the phone's track or else from the carrier. Answers how many were missing. */
export async function completeDayFiles(daysBack: number): Promise<number> {
  const driver = getPeopleID()
  const names = await getBackupFileList(`gpspts-oneday-${driver}-`)
  const days = Array.from({ length: daysBack }, (_, index) => dayDelta(todayMidnight(), -1 - index))
  const missing = days.filter((day) => !names.includes(dayFile(driver, day)))
  await Promise.all(
    missing.map(async (day) => {
      if ((await saveTrack(day)) === 'empty') await restoreGPSDayFromServer(day, driver)
    }),
  )
  return missing.length
}

/** For a driver who has just signed in. */
export const restoreGPSFilesFromCloud = () => completeDayFiles(15)
