import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { dayDelta, todayMidnight } from '../../core/clock.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { partition } from '../../core/lists.ts'
import { record } from '../../core/record.ts'
import { showMessage } from '../../core/screen/messages.ts'
import { ownTimers } from '../../core/timers.ts'
import { DAY_UNIX, SECOND } from '../../core/units.ts'
import { reprocessAllRouteTimes } from '../../jobs/times/replay.ts'
import { getPtsForDate } from '../../location/pointList.ts'
import { phone } from '../../platform/phone.ts'
import { appState } from '../../records/app/appState.ts'
import { backupPath, getBackupFileList, removeEngineFile } from '../folder/backupFolder.ts'
import { firstDayOf, type Position, readPositions } from './positionFile.ts'

const { after } = ownTimers()

/** Until the backup has been read in this run, it may hold what the database has lost. */
export const reload = record(() => ({ isDone: false }))

const KEPT = 183 * DAY_UNIX
const BLOCK = 1000

/** Brings back the positions from before the first one that the phone still has. */
export async function loadGpsPtsFromFile(): Promise<void> {
  if (appState.safeMode) return
  const driver = getPeopleID()
  const name = await latestBackup(driver)
  const isRestored = name !== undefined && (await restore(driver, name))
  reload.isDone = true
  if (!isRestored) return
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
  const isOld = ({ day }: { day: number }) => Date.now() - day > KEPT
  for (const { name } of own.filter(isOld)) void removeEngineFile(name)
  return own.find((file) => !isOld(file))?.name
}

/** Whether any position has come back. */
async function restore(driver: number, name: string): Promise<boolean> {
  const text = await readBackup(name)
  const before = await oldestOf(driver)
  if (!text || before === undefined) return false
  const lost = readPositions(text).filter(
    ({ peopleid, timestamp }) => peopleid === driver && Number(timestamp) < before,
  )
  for (const positions of partition(lost, BLOCK)) {
    const stored = await insert(positions)
    if (stored.ok) continue
    deviceLog(`Data Error save gps restore: ${stored.detail}`)
    return false
  }
  deviceLog(`loadGpsPtsFromFile: Done restoreing gps rec, ${lost.length} of ${name}`)
  return lost.length > 0
}

/** Tomorrow for an empty track; undefined for one that can't be read. */
async function oldestOf(driver: number): Promise<number | undefined> {
  const sql = 'SELECT MIN(timestamp) AS oldest FROM gpslog WHERE peopleid = ?'
  const read = await db.tryRead<{ oldest: string | null }>(sql, [driver])
  return read.ok ? Number(read.value[0].oldest) || dayDelta(todayMidnight(), 1) : undefined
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

const insert = (positions: Position[]) =>
  db.write(
    `INSERT INTO gpslog (${COLUMNS.join(', ')})
     SELECT ${COLUMNS.map((_, place) => `value ->> ${place}`).join(', ')} FROM json_each(?)`,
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
