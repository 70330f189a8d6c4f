import { isPhoneLocked } from '../../config/officer.ts'
import { topPage } from '../../core/screen/pages/pageStack.ts'
import { roadside } from '../../records/log/roadside.ts'

export const RECAP_PAGE = 'elogrecap'
const OFFICERS_PAGES = [RECAP_PAGE, 'driversignature', 'aobrdcert']

/** The phone is locked, but shows a page that isn't for the officer: the app has been restarted, or the view didn't open. */
export const isViewMissing = () =>
  isPhoneLocked() && !(roadside.startedRecap && OFFICERS_PAGES.includes(topPage() ?? ''))
