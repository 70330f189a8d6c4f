/*
 * `folder/backupFolder.ts` writes every file of the backup folder: beside the old one, swapped in whole, one
 * writer a file.
 *
 * A log comes back only through `planRestore`: the file's days take the place of the log's, but not of what
 * was recorded after it was written, nor of recorded driving. A certification comes back with a day that the
 * phone had lost, once the rules have judged that; a certified day that changes is open again. What another
 * database has written is never replaced: it may be all that is left of a lost log.
 * A database that was set aside as damaged is read once more after the next sign-in (`log/setAsideLog.ts`).
 *
 * What goes for its age is judged by `agingTime` (`upkeep/`), not by the clock, which may have leapt ahead.
 *
 * The engine's records and the track are written anew only after their files have been read in this run. A
 * month file keeps the lines that only it has, and is read and written some hundred lines at a time: `npm run
 * bench -- backup` shows what that costs.
 */

import { settingsLoaded } from '../config/store/loadSettings.ts'
import type { Folder } from '../core/folder.ts'
import { HOUR, MINUTE, SECOND } from '../core/text/units.ts'
import { dayDelta, todayMidnight } from '../core/time/clock.ts'
import { ownTimers } from '../core/time/timers.ts'
import { trackMissing } from '../elog/day/shownDay.ts'
import { dayBegan } from '../recording/day/midnight.ts'
import { appState } from '../records/app/appState.ts'
import { checkAndLoadEngineBackupFile, updateBackupRecords } from './engine/engineBackup.ts'
import { bringBackSetAside } from './log/setAsideLog.ts'
import { bringTrackOf } from './positions/dayFiles.ts'
import { loadGpsPtsFromFile } from './positions/restoreTrack.ts'
import { saveGpsPtsToFile } from './positions/saveTrack.ts'
import { checkDiagSize, getMaxDiagLive } from './upkeep/liveDiagnostics.ts'
import { cleanRecords } from './upkeep/purge.ts'
import { firstBackup, hourlyBackup, noteMinute, removeOldFiles } from './upkeep/rounds.ts'
import { uploadMemSnapBackupFile } from './uploads/backupUploads.ts'

const { after } = ownTimers()

export default {
  pages: { appmaintenance: () => import('./maintenance/MaintenancePage.vue') },
  listen() {
    settingsLoaded.on(() => void getMaxDiagLive())
    trackMissing.on(({ day }) => void bringTrackOf(day))
    dayBegan.on(({ day }) => void saveGpsPtsToFile(dayDelta(day, -1)))
  },
  start: () => after('first backup of the log', 30 * SECOND, firstBackup),
  loops: [
    [HOUR, hourlyBackup],
    [30 * MINUTE, () => saveGpsPtsToFile()],
    [HOUR, updateBackupRecords],
    [HOUR, cleanRecords, MINUTE],
    [HOUR, checkDiagSize],
    [4 * HOUR, removeOldFiles, SECOND],
    [MINUTE, noteMinute],
  ],
  startWithDriver: restoreRecords,
} satisfies Folder

/** What the database may have lost. */
function restoreRecords(): void {
  void uploadMemSnapBackupFile()
  void saveGpsPtsToFile(dayDelta(todayMidnight(), -1))
  after('work from a database that was set aside', MINUTE, bringBackSetAside)
  after('positions from the backup', 15 * SECOND, loadGpsPtsFromFile)
  if (!appState.safeMode) void checkAndLoadEngineBackupFile(2)
}
