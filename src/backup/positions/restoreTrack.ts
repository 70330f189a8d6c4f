import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { DAY_UNIX, SECOND } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { reprocessAllRouteTimes } from '../../jobs/times/replay.ts'
import { getPtsForDate } from '../../location/track/pointList.ts'
import { phone } from '../../platform/phone.ts'
import { appState } from '../../records/app/appState.ts'
import { backupPath, getBackupFileList, removeEngineFile } from '../folder/backupFolder.ts'
import { agingTime } from '../upkeep/agingTime.ts'
import { firstDayOf, type Position, readPositions } from './positionFile.ts'

const { after } = ownTimers()

/** Until the backup has been read in this run, it may hold what the database has lost. */
export const reload = record(() => ({ isDone: false }))

const KEPT = 183 * DAY_UNIX

/** Brings back the positions that the phone has lost. */
export async function loadGpsPtsFromFile(): Promise<void> {
  // It may be true of the driver before him.
  reload.isDone = false
  if (appState.safeMode) return
  const driver = getPeopleID()
  const name = await latestBackup(driver)
  const restored = name === undefined ? 0 : await restore(driver, name)
  // What could not be stored is still in the file alone.
  if (restored === 'failed') return
  reload.isDone = true
  if (restored === 0) return
  await getPtsForDate(todayMidnight(), { force: true })
  after('route times from the restored track', 10 * SECOND, () => void reprocessAllRouteTimes())
}

/** Those that are half a year old go. */
async function latestBackup(driver: number): Promise<string | undefined> {
  const names = await getBackupFileList('gpspts-')
  deviceLog(`loadGpsPtsFromFile: FileList gpspts: ${names}`)
  const own = names
    .map((name) => ({ name, day: firstDayOf(name, driver) ?? 0 }))
    .filter(({ day }) => day > 0)
    .sort((a, b) => b.day - a.day)
  const isOld = ({ day }: { day: number }) => agingTime() - day > KEPT
  for (const { name } of own.filter(isOld)) void removeEngineFile(name)
  return own.find((file) => !isOld(file))?.name
}

/** How many positions have come back: all that were missing, or none. */
async function restore(driver: number, name: string): Promise<number | 'failed'> {
  const positions = readPositions(await readBackup(name)).filter(({ peopleid }) => peopleid === driver)
  const stored = await insertUnknown(positions)
  if (!stored.ok) {
    deviceLog(`Data Error save gps restore: ${stored.detail}`)
    return 'failed'
  }
  const { rowsAffected } = stored.value
  deviceLog(`loadGpsPtsFromFile: Done restoreing gps rec, ${rowsAffected} of ${name}`)
  return rowsAffected
}

const COLUMNS = [
  'timestamp',
  'lat',
  'lon',
  'src',
  'timezone',
  'accuracy',
  'speed',
  'bearing',
  'currentduty',
  'peopleid',
  'assetid',
] as const satisfies (keyof Position)[]

const field = (name: (typeof COLUMNS)[number]) => `line.value ->> ${COLUMNS.indexOf(name)}`

/** New positions come in before the old ones are back, and the track of single days: the oldest one tells nothing. */
const insertUnknown = (positions: Position[]) =>
  db.write(
    `INSERT INTO gpslog (${COLUMNS.join(', ')})
     SELECT ${COLUMNS.map(field).join(', ')} FROM json_each(?) AS line WHERE NOT EXISTS (
       SELECT 1 FROM gpslog WHERE timestamp = ${field('timestamp')} AND peopleid = ${field('peopleid')}
     )`,
    [JSON.stringify(positions.map((position) => COLUMNS.map((name) => position[name])))],
  )

/** Nothing where there is none. Of one that can't be read the driver is told. */
export async function readBackup(name: string): Promise<string> {
  const read = await phone.files.readText(backupPath(name))
  if (read.ok) return read.value
  if (read.why !== 'unreadable') return ''
  deviceLog(`There was a problem opening the gps restore file: ${name}`)
  void showMessage('There was a problem opening the gps restore file', 'RESTORE LOG', 'Close')
  return ''
}
