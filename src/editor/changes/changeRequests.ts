import { notBuilt } from '../../core/notBuilt.ts'

/** The page with the office's changes to the log. */
export async function goToChangeRequests(): Promise<void> {
  notBuilt('goToChangeRequests')
}
