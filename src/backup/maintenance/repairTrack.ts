import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { snapshotFile, storeJobState } from '../../config/snapshot/storeJobState.ts'
import { checkConnection } from '../../core/screen/connection.ts'
import { showMessage, showToast } from '../../core/screen/prompts/messages.ts'
import { modalShowMessage } from '../../core/screen/prompts/prompt.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { mergePeriodicToGPS } from '../../engine/upkeep/trackGaps.ts'
import { getPtsForDate } from '../../location/track/pointList.ts'
import { phone } from '../../platform/phone.ts'
import { restoreGPSDayFromServer, restoreGPSFromServer } from '../../upload/positionDownload.ts'
import { completeDayFiles, restoreTrackOf } from '../positions/dayFiles.ts'

const DAYS = 29
const OFFLINE = 'Please connect to the internet to perform this function'

/** Completes the track from the engine's records and from the carrier, and with it the files of the last four weeks. */
export async function restoreGPSFromCloud(): Promise<void> {
  void mergePeriodicToGPS()
  const note = `Restore GPS from Cloud at ${formatDate(Date.now(), 'MM/DD/YYYY')} from App Maintenance`
  await saveEldEdits(note, { type: AUDIT_NOTE })
  await restoreGPSFromServer()
  const missing = await completeDayFiles(DAYS)
  if (!checkConnection()) return showMessage(OFFLINE, 'RESTORE GPS', 'Close')
  if (missing === 0) showToast('GPS data is up to date!', 'short', 'center')
}

/** Deletes the positions of all drivers, and the snapshot of the app's state. */
export async function clearSnapShot(): Promise<void> {
  if (!checkConnection()) return showMessage(OFFLINE, 'CLEAR CACHE', 'Close')
  const { button } = await modalShowMessage({
    title: 'CLEAR APPLICATION CACHE',
    msg: 'WOULD YOU LIKE TO CLEAR THE APP CACHE?',
    buttons: ['Continue', 'Cancel'],
  })
  if (button !== 1) return
  await saveEldEdits('Cleared the application cache', { type: AUDIT_NOTE })
  await Promise.all([clearTrack(), clearFile()])
}

async function clearTrack(): Promise<void> {
  if (!checkConnection()) return
  const today = todayMidnight()
  await db.write('DELETE FROM gpslog')
  await restoreGPSDayFromServer(today)
  // At midnight today's file is written from the track, so the track must hold what has just come from the carrier.
  await restoreTrackOf(today)
  await getPtsForDate(today, { force: true })
}

async function clearFile(): Promise<void> {
  const removed = await phone.files.remove(snapshotFile(getPeopleID()))
  showToast(`Cache File ${removed.ok ? 'file removed' : 'removal failed or already removed'}`, 'long')
  await storeJobState()
}
