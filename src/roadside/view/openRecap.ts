import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { isPageOpen, pushPage, resetToPages } from '../../core/screen/pages/pageStack.ts'
import { RECAP_PAGE } from './officersPages.ts'

/** Hands the phone to an officer. He reads what it holds, also where summaries of the carrier's are missing. */
export async function openRecap(): Promise<void> {
  if (isPageOpen(RECAP_PAGE)) return
  // An end of the app must not cost the officer what stands in no table, as the trucks' names.
  void storeJobState('forced')
  await pushPage(RECAP_PAGE)
}

/** Whatever has taken its place, or kept it from being drawn, is gone. */
export async function reopenRecap(): Promise<void> {
  await resetToPages('home')
  await openRecap()
}
