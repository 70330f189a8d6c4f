import { notBuilt } from '../../core/notBuilt.ts'

/** The page from which the shown day goes back to an earlier state. */
export async function goToLogSnapShots(): Promise<void> {
  notBuilt('goToLogSnapShots')
}
