import { notBuilt } from '../../core/notBuilt.ts'

/** `forceDownload`: the whole list comes, also where nothing has changed. `fullJobComm`: asked for by itself, not by the minute. */
export type JobsWish = { forceDownload?: boolean; fullJobComm?: boolean }

/** Asks for the driver's route and jobs. Resolves when the answer has been taken in, or none came. */
export async function getJobs(_wish: JobsWish = {}): Promise<void> {
  notBuilt('getJobs')
}

export async function getJobsInBackground(): Promise<void> {
  notBuilt('getJobsInBackground')
}
