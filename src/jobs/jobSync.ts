import { notBuilt } from '../core/notBuilt.ts'

/** Asks for the driver's route and jobs. The request also says when the app is closing. */
export async function getJobs(): Promise<void> {
  notBuilt('getJobs')
}
