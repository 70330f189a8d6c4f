import { isPhoneLocked } from '../../config/officer.ts'
import { configNumber, storeSettings } from '../../config/settings.ts'
import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { isPageOpen, pushPage, resetToPages } from '../../core/screen/pages/pageStack.ts'
import { MINUTE } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { RECAP_PAGE } from './officersPages.ts'

const { after } = ownTimers()

/** Hands the phone to an officer. He reads what it holds, also where summaries of the carrier's are missing. */
export async function openRecap(): Promise<void> {
  if (isPageOpen(RECAP_PAGE)) return
  // An end of the app must not cost the officer what stands in no table, as the trucks' names.
  void storeJobState('forced')
  await storeSettings({ OFFICERS_VIEW_ON_TRIAL: 1 })
  after('the view stands', MINUTE, () => storeSettings({ OFFICERS_VIEW_ON_TRIAL: 0 }))
  await pushPage(RECAP_PAGE)
}

/** Whatever has taken its place, or kept it from being drawn, is gone. */
export async function reopenRecap(): Promise<void> {
  await resetToPages('home')
  await openRecap()
}

/** The app was started again. A view that may have frozen the last run waits for a tap: the driver can unlock before. */
export async function returnToOfficer(): Promise<void> {
  if (isPhoneLocked() && configNumber('OFFICERS_VIEW_ON_TRIAL') === 0) await openRecap()
}
