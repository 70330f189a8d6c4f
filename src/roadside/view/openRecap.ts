import { configNumber, storeSettings } from '../../config/settings.ts'
import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { isPageOpen, pushPage } from '../../core/screen/pages/pageStack.ts'
import { roadside } from '../../records/log/roadside.ts'

export const RECAP_PAGE = 'elogrecap'

/** Hands the phone to an officer. He reads what it holds, also where summaries of the carrier's are missing. */
export async function openRecap({ isLocked }: { isLocked: boolean }): Promise<void> {
  if (isPageOpen(RECAP_PAGE)) return
  roadside.skippingInspectUnlockCode = !isLocked
  // An end of the app must not cost the officer what stands in no table, as the trucks' names.
  void storeJobState('forced')
  await pushPage(RECAP_PAGE)
}

/** The app ended in a locked inspection, or in the middle of its beginning. */
export const isInspectionLocked = () => configNumber('CURRENTLY_IN_INSPECT_MODE') !== 0

export const storeLock = () => storeSettings({ CURRENTLY_IN_INSPECT_MODE: 3, INSPECTIONS_NOT_REOPENED: 0 })
export const endLock = () => storeSettings({ CURRENTLY_IN_INSPECT_MODE: 0 })
