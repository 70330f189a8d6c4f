import { CHECK_PRIMARY } from '../../core/commands.ts'
import { record } from '../../core/record.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { wait } from '../../core/time/timers.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import { appState } from '../../records/app/appState.ts'
import { exchange } from '../../server/request.ts'

/** So long a list that doesn't come may hold up what the driver has said, or him who wants to leave. */
const patience = () => (appState.logoutInProcess ? 15 * SECOND : 5 * MINUTE)

/** Whoever asks for the job list, which tells today's vehicle, says so here. */
export const vehicleList = { ask: async () => false }

/** What the office says while its answer is on the way, that one lacks. */
const FRESH = 10 * SECOND

async function hearAnew(ask: () => Promise<boolean>): Promise<boolean> {
  const askedAt = Date.now()
  const isHeard = await ask()
  return isHeard && timeSince(askedAt) > FRESH ? ask() : isHeard
}

/**
 * The office may have put the driver into another truck a moment ago, and what waits names the one before. Its word is joined
 * to the driver's first: `ask` gets it, and tells whether it came.
 */
export function officeFirst(ask: () => Promise<boolean>): () => Promise<boolean> {
  const listening = record(() => ({ inVainSince: 0 }))
  return async function isHeardFirst(): Promise<boolean> {
    const askedAt = Date.now()
    const isHeard = await Promise.race([hearAnew(ask), wait(patience())])
    // A phone that has slept meanwhile hasn't waited for it.
    if (!isHeard && timeSince(askedAt) > patience() + MINUTE) return isHeardFirst()
    // Where nothing reaches the carrier, the list isn't at fault: it comes with the network.
    const isListAtFault = !isHeard && (await exchange(CHECK_PRIMARY, {})).ok
    listening.inVainSince = isListAtFault ? listening.inVainSince || askedAt : 0
    return isHeard || (isListAtFault && timeSince(listening.inVainSince) >= patience())
  }
}
