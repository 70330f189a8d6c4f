import { configNumber } from '../config/settings.ts'
import { settingsLoaded } from '../config/store/loadSettings.ts'
import { dayDelta, todayMidnight } from '../core/clock.ts'
import type { Folder } from '../core/folder.ts'
import { notBuilt } from '../core/notBuilt.ts'
import { ownTimers } from '../core/timers.ts'
import { HOUR, MINUTE, SECOND } from '../core/units.ts'
import { trackMissing } from '../elog/day/shownDay.ts'
import { getPtsForDate } from '../location/pointList.ts'
import { dayBegan } from '../recording/day/midnight.ts'
import { appState } from '../records/app/appState.ts'
import {
  checkAndLoadEngineBackupFile,
  loadGpsPtsDayFromFile,
  loadGpsPtsFromFile,
  saveGpsPtsToFile,
  uploadMemSnapBackupFile,
} from './backupFiles.ts'

const { after } = ownTimers()

export default {
  listen() {
    settingsLoaded.on(() => notBuilt('getMaxDiagLive'))
    trackMissing.on(({ day }) => getPtsForDate(day).then(() => loadGpsPtsDayFromFile(day)))
    dayBegan.on(({ day }) => void saveGpsPtsToFile(dayDelta(day, -1)))
  },
  loops: [
    [HOUR, () => notBuilt('saveElogToFile'), 30 * SECOND],
    [30 * MINUTE, () => saveGpsPtsToFile()],
    [HOUR, () => notBuilt('updateBackupRecords')],
    [HOUR, () => notBuilt('cleanRecords'), MINUTE],
    [HOUR, () => notBuilt('checkDiagSize')],
    [4 * HOUR, () => notBuilt('removeOldTemporaryFiles'), SECOND],
  ],
  startWithDriver: restoreRecords,
} satisfies Folder

/** What the database may have lost. */
function restoreRecords(): void {
  void uploadMemSnapBackupFile()
  void saveGpsPtsToFile(dayDelta(todayMidnight(), -1))
  if (appState.safeMode) return
  after('positions from the backup', 15 * SECOND, loadGpsPtsFromFile)
  if (configNumber('RELOAD_PERIODIC_FROM_LOCAL') !== 0) void checkAndLoadEngineBackupFile(2)
}
