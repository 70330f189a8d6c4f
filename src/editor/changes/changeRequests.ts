/*
 * Opens the page of change requests first and then checks for new ones, unless `mustWait` forbids
 * it.
 */
import { pushPage } from '../../core/screen/pages/pageStack.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { checkForOfficeRequests } from '../../jobs/sync/reply/officeNews.ts'

export async function goToChangeRequests(): Promise<void> {
  if (mustWait()) return
  await pushPage('logchangerequests')
  await checkForOfficeRequests()
}
