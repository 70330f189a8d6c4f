import { tuning } from '../core/build.ts'
import { record } from '../core/record.ts'
import { isDue } from '../core/time/timeSince.ts'
import { uploads } from '../records/carrier/uploads.ts'

/** Both are instants in ms; 0 is never. */
const contact = record(() => ({ lastJobGetTime: 0, gpsErrorSince: 0 }))

export const getLastJobGetTime = () => contact.lastJobGetTime

export function setLastJobGetTime(time: number): void {
  contact.lastJobGetTime = time
}

/** Any `RESULT`, a refusal too, shows that the server can be reached. It counts as that for the rest of the run. */
export function checkResponseConnectionStatus(reply: Record<string, unknown>): void {
  uploads.dataConnected ||= reply.RESULT !== undefined
}

/** Call it with each report of the position service. Of several failures in a row, the first one's time is kept. */
export function setGPSStatus(isFailing: boolean): void {
  contact.gpsErrorSince = isFailing ? contact.gpsErrorSince || Date.now() : 0
}

/** Whether the position service has failed for so long that the driver must hear of it. */
export const getGPSStatus = () =>
  contact.gpsErrorSince > 0 && isDue(contact.gpsErrorSince, tuning.gpsErrorShownAfter)
