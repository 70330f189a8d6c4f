/*
 * Entry points for the log's tools. The menu and today's manifest are only asked for through
 * signals, which whoever listens turns into something on screen. Another day's manifest and the
 * map are pages of their own, pushed with the shown day's date, and only while the motion gate
 * doesn't make the driver wait.
 */
import { pushPage } from '../../../core/screen/pages/pageStack.ts'
import { modalDisplay, modalHideTry } from '../../../core/screen/prompts/busy.ts'
import { signal } from '../../../core/signal.ts'
import { MINUTE } from '../../../core/text/units.ts'
import { mustWait } from '../../../engine/motion/motionGate.ts'
import { text } from '../../../i18n/text.ts'
import { checkForOfficeRequests } from '../../../jobs/sync/reply/officeNews.ts'
import { eLogData } from '../../../records/log/eLogData.ts'
import { logIsToday } from '../days/steps.ts'

/** Asks for the menu of the log's tools, which belongs to the home folder, as it can lie over every page. */
export const toolsWished = signal()
export const manifestWished = signal()

export function toggleElogToolsMenu(): void {
  toolsWished.emit()
  // Runs in the background, so the menu doesn't wait for the server.
  void checkForOfficeRequests()
}

export async function goToManifestUpdate(): Promise<void> {
  if (eLogData.logIsSigned) return
  // Comes before the motion gate: for today the signal goes out even while mustWait() holds.
  if (logIsToday()) return manifestWished.emit()
  if (mustWait()) return
  modalDisplay(text('Loading Manifest . . .'), MINUTE)
  // The finally takes the loading notice down even if the page can't be pushed.
  await pushPage('manifestupdate', { logDate: eLogData.currentLogDate }).finally(modalHideTry)
}

export async function toggleAgMap(): Promise<void> {
  if (!mustWait()) await pushPage('agmap', { logDate: eLogData.currentLogDate })
}
