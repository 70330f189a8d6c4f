import { CHECK_PRIMARY } from '../../core/commands.ts'
import { record } from '../../core/record.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { wait } from '../../core/time/timers.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import { appState } from '../../records/app/appState.ts'
import { exchange } from '../../server/request.ts'

/** For how long the office's missing answer may hold up what the driver has said. Less, while he waits to be signed out. */
const patience = () => (appState.logoutInProcess ? 15 * SECOND : 5 * MINUTE)

/** Set by jobs/, which asks for the job list: today's vehicle comes with it. */
export const vehicleList = { ask: async () => false }

/**
 * Returns a function to call before each upload; if that returns false, don't send. It has `ask` fetch the office's own changes first, and
 * join them to the driver's. Otherwise, a new shipping document would go up with truck 118, and take back that the office has just moved
 * the driver to truck 207.
 */
export function officeFirst(ask: () => Promise<boolean>): () => Promise<boolean> {
  const listening = record(() => ({ inVainSince: 0 }))
  return async function isHeardFirst(): Promise<boolean> {
    const askedAt = Date.now()
    const isHeard = await Promise.race([ask(), wait(patience())])
    // So long a wait means that the phone has slept, and not that the answer is missing.
    if (!isHeard && timeSince(askedAt) > patience() + MINUTE) return isHeardFirst()
    // If the server answers to nothing at all, the upload waits for the network. If only this answer is missing, it waits no longer than
    // `patience`.
    const isListAtFault = !isHeard && (await exchange(CHECK_PRIMARY, {})).ok
    listening.inVainSince = isListAtFault ? listening.inVainSince || askedAt : 0
    return isHeard || (isListAtFault && timeSince(listening.inVainSince) >= patience())
  }
}
