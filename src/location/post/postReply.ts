import { deviceLog } from '../../core/deviceLog.ts'
import { signal } from '../../core/signal.ts'
import { MINUTE } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { fromJson, wholeNumber } from '../../core/values.ts'
import { type TabletPair, tabletPair } from '../../records/engine/tabletPair.ts'
import { objectOf } from '../../server/fields.ts'
import { hearOfColleague } from '../coDriver.ts'
import { isOfPresentDriver } from './postFields.ts'

const { after } = ownTimers()

/** The driver's route or jobs have changed at the carrier's. */
export const jobListWanted = signal()

type PairingWish = Partial<Pick<TabletPair, 'pingMinutes' | 'connectLoggedOut'>>

/** How a paired tablet behaves while nobody is signed in. */
export const pairingWished = signal<PairingWish>()

/** What the carrier answers to a position: it may wish for something. `postKey`: the `K` that went with it. */
export function hearReply(text: string, postKey: unknown): void {
  const { S, UpdateJobs } = objectOf(fromJson(text))
  if (typeof S !== 'string') deviceLog('JSON.parse: the answer to a position has no S')
  const [kind, pingMinutes, connectLoggedOut, coDriverDrives] = String(S).split(',')
  // An answer of any other kind brings no wishes.
  if (kind !== '11') return

  wishForPairing(wholeNumber(pingMinutes), wholeNumber(connectLoggedOut))
  // The position may have waited for a network since the last driver had the phone.
  if (!isOfPresentDriver(postKey)) return
  void hearOfColleague(coDriverDrives === '1')
  if (wholeNumber(UpdateJobs)) askForJobs()
}

function askForJobs(): void {
  jobListWanted.emit()
  after('job list after a position', MINUTE, jobListWanted.emit)
}

/** A zero says as little as an empty item. */
function wishForPairing(minutes?: number, connectMs?: number): void {
  const pingMinutes = minutes || tabletPair.pingMinutes
  const connectLoggedOut = connectMs || tabletPair.connectLoggedOut
  const isNews = pingMinutes !== tabletPair.pingMinutes || connectLoggedOut !== tabletPair.connectLoggedOut
  if (tabletPair.loaded && isNews) pairingWished.emit({ pingMinutes, connectLoggedOut })
}
