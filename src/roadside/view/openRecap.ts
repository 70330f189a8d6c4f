import { isPhoneLocked } from '../../config/officer.ts'
import { configNumber, storeSettings } from '../../config/settings.ts'
import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { isPageOpen, pushPage, resetToPages } from '../../core/screen/pages/pageStack.ts'
import { MINUTE } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { RECAP_PAGE } from './officersPages.ts'

const { after } = ownTimers()

/** Opens the officer's view with what the phone holds, without waiting for the carrier. */
export async function openRecap(): Promise<void> {
  if (isPageOpen(RECAP_PAGE)) return
  // Some values are in memory only, as the names of the trucks. If the app is killed, the officer must still see them.
  void storeJobState('forced')
  await storeSettings({ OFFICERS_VIEW_ON_TRIAL: 1 })
  after('the view stands', MINUTE, () => storeSettings({ OFFICERS_VIEW_ON_TRIAL: 0 }))
  await pushPage(RECAP_PAGE)
}

/** Closes all other pages first: one of them may have covered the view, or kept it from being drawn. */
export async function reopenRecap(): Promise<void> {
  await resetToPages('home')
  await openRecap()
}

/**
 * After a restart, opens the officer's view again. But not if the last run ended within a minute after the view had opened: it
 * may have frozen the app, so the driver gets the chance to unlock first.
 */
export async function returnToOfficer(): Promise<void> {
  if (isPhoneLocked() && configNumber('OFFICERS_VIEW_ON_TRIAL') === 0) await openRecap()
}
