import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { DAY_UNIX, SECOND } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { DAYS_KEPT } from '../../elog/wholeDays.ts'
import { replayLastWeeks } from '../../jobs/times/replay.ts'
import { getPtsForDate } from '../../location/track/pointList.ts'
import { phone } from '../../platform/phone.ts'
import { appState } from '../../records/app/appState.ts'
import { backupPath, getBackupFileList, removeEngineFile } from '../folder/backupFolder.ts'
import { agingTime } from '../upkeep/agingTime.ts'
import { firstDayOf, type Position, readPositions } from './positionFile.ts'

const { after } = ownTimers()

/** The backup has been read in this run. Until then it may hold positions that the database has lost, and isn't written anew. */
export const reload = record(() => ({ isDone: false }))

export async function restoreTrack(): Promise<void> {
  // It may still stand at true from the driver who was signed in before.
  reload.isDone = false
  if (appState.safeMode) return
  const driver = getPeopleID()
  const name = await latestBackup(driver)
  const restored = name === undefined ? 0 : await restore(driver, name)
  // What couldn't be stored exists only in the file, which must not be written over.
  if (restored === 'failed') return
  reload.isDone = true
  if (restored === 0) return
  await getPtsForDate(todayMidnight(), { force: true })
  after('route times from the restored track', 10 * SECOND, () => void replayLastWeeks())
}

/** The driver's newest backup. Backups that are half a year old are deleted. */
async function latestBackup(driver: number): Promise<string | undefined> {
  const names = await getBackupFileList('gpspts-')
  deviceLog(`loadGpsPtsFromFile: FileList gpspts: ${names}`)
  const own = names
    .map((name) => ({ name, day: firstDayOf(name, driver) ?? 0 }))
    .filter(({ day }) => day > 0)
    .sort((a, b) => b.day - a.day)
  const isOld = ({ day }: { day: number }) => agingTime() - day > DAYS_KEPT * DAY_UNIX
  for (const { name } of own.filter(isOld)) void removeEngineFile(name)
  return own.find((file) => !isOld(file))?.name
}

/** Answers how many positions have come back. All that were missing come back, or none. */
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

/** Compares all positions: new ones come in before the old ones are back, so the oldest stored one doesn't tell what is missing. */
const insertUnknown = (positions: Position[]) =>
  db.write(
    `INSERT INTO gpslog (${COLUMNS.join(', ')})
     SELECT ${COLUMNS.map(field).join(', ')} FROM json_each(?) AS line WHERE NOT EXISTS (
       SELECT 1 FROM gpslog WHERE timestamp = ${field('timestamp')} AND peopleid = ${field('peopleid')}
     )`,
    [JSON.stringify(positions.map((position) => COLUMNS.map((name) => position[name])))],
  )

/** The text of a file; empty if there is none. If it can't be read, the driver is told. */
export async function readBackup(name: string): Promise<string> {
  const read = await phone.files.readText(backupPath(name))
  if (read.ok) return read.value
  if (read.why !== 'unreadable') return ''
  deviceLog(`There was a problem opening the gps restore file: ${name}`)
  void showMessage('There was a problem opening the gps restore file', 'RESTORE LOG', 'Close')
  return ''
}
