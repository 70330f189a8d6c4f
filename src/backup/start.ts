/*
 * `folder/backupFolder.ts` writes every file of the backup folder: beside the old one, and swapped in when it is complete.
 *
 * A log comes back only through `planRestore`. The days of the file take the place of the log's. Recorded driving stays,
 * and so does what was recorded after the file was written. If the phone had lost a day, its certification comes back
 * once the rules have judged it. A certified day that changes is open again. A backup that another database has written
 * is never written over: it may be all that is left of a lost log.
 *
 * The age of old records and files is judged by `agingTime` (`upkeep/`). The phone's clock may have leapt ahead.
 *
 * The files of the engine's records and of the track are written anew only after they have been read in this run. The
 * file of a month keeps the lines that only it has. It is read and written some hundred lines at a time: `npm run bench
 * -- backup` shows what that costs.
 */

import { settingsLoaded } from '../config/store/loadSettings.ts'
import type { Folder } from '../core/folder.ts'
import { HOUR, MINUTE, SECOND } from '../core/text/units.ts'
import { dayDelta, todayMidnight } from '../core/time/clock.ts'
import { ownTimers } from '../core/time/timers.ts'
import { trackMissing } from '../elog/day/shownDay.ts'
import { dayBegan } from '../recording/day/midnight.ts'
import { appState } from '../records/app/appState.ts'
import { restoreMonths, saveRecentMonths } from './engine/engineBackup.ts'
import { bringTrackOf } from './positions/dayFiles.ts'
import { restoreTrack } from './positions/restoreTrack.ts'
import { saveTrack } from './positions/saveTrack.ts'
import { beginDiagnostics, endFullDiagnostics } from './upkeep/liveDiagnostics.ts'
import { cleanRecords } from './upkeep/purge.ts'
import { firstBackup, hourlyBackup, noteMinute, removeOldFiles } from './upkeep/rounds.ts'
import { uploadMemSnapBackupFile } from './uploads/backupUploads.ts'

const { after } = ownTimers()

export default {
  pages: { appmaintenance: () => import('./maintenance/MaintenancePage.vue') },
  listen() {
    settingsLoaded.on(() => void beginDiagnostics())
    trackMissing.on(({ day }) => void bringTrackOf(day))
    dayBegan.on(({ day }) => void saveTrack(dayDelta(day, -1)))
  },
  start: () => after('first backup of the log', 30 * SECOND, firstBackup),
  loops: [
    [HOUR, hourlyBackup],
    [30 * MINUTE, () => saveTrack()],
    [HOUR, saveRecentMonths],
    [HOUR, cleanRecords, MINUTE],
    [HOUR, endFullDiagnostics],
    [4 * HOUR, removeOldFiles, SECOND],
    [MINUTE, noteMinute],
  ],
  startWithDriver: restoreRecords,
} satisfies Folder

function restoreRecords(): void {
  void uploadMemSnapBackupFile()
  void saveTrack(dayDelta(todayMidnight(), -1))
  after('positions from the backup', 15 * SECOND, restoreTrack)
  if (!appState.safeMode) void restoreMonths(2)
}
