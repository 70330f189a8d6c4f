/*
 * The text that the carrier sends back for a position is turned into signals and a note about the
 * co-driver. hearReply takes it apart and goes on only for kind 11. Jobs and pairing are announced
 * through signals, so whoever acts on them has to listen before a reply comes. The pairing is
 * compared with tabletPair but not changed here.
 */
import { deviceLog } from '../core/deviceLog.ts'
import { signal } from '../core/signal.ts'
import { ownTimers } from '../core/timers.ts'
import { MINUTE } from '../core/units.ts'
import { fromJson, wholeNumber } from '../core/values.ts'
import { type TabletPair, tabletPair } from '../records/engine/tabletPair.ts'
import { routeData } from '../records/work/routeData.ts'
import { objectOf } from '../server/fields.ts'
import { saveCoDriverDriving } from './coDriver.ts'

const { after } = ownTimers()

/** The driver's route or jobs have changed at the carrier's. */
export const jobListWanted = signal()

type PairingWish = Partial<Pick<TabletPair, 'pingMinutes' | 'connectLoggedOut'>>

/** How a paired tablet behaves while nobody is signed in. */
export const pairingWished = signal<PairingWish>()

/** What the carrier answers to a position: it may wish for something. */
export function hearReply(text: string): void {
  const { S, UpdateJobs } = objectOf(fromJson(text))
  // This logs and goes on: a missing S becomes the text 'undefined', which isn't kind 11, so the
  // next check ends it.
  if (typeof S !== 'string') deviceLog('JSON.parse: the answer to a position has no S')
  const [kind, pingMinutes, connectMinutes, coDriverDrives] = String(S).split(',')
  if (kind !== '11') return

  // The flag on the route keeps the carrier's word from being saved.
  if (coDriverDrives === '1' && !routeData.coDriverNotDriving) void saveCoDriverDriving()
  if (wholeNumber(UpdateJobs)) askForJobs()
  wishForPairing(wholeNumber(pingMinutes), wholeNumber(connectMinutes))
}

/**
 * Listeners hear this twice, now and a minute later, so fetching the list has to bear repetition.
 */
function askForJobs(): void {
  jobListWanted.emit()
  after('job list after a position', MINUTE, jobListWanted.emit)
}

function wishForPairing(pingMinutes?: number, connectMinutes?: number): void {
  // The carrier counts in minutes and tabletPair in milliseconds: 90 becomes 5400000. A missing
  // item stays undefined, so that the value in force can stand in for it below.
  const connectLoggedOut = connectMinutes === undefined ? undefined : connectMinutes * MINUTE
  const isNews =
    (pingMinutes && pingMinutes !== tabletPair.pingMinutes) ||
    (connectLoggedOut && connectLoggedOut !== tabletPair.connectLoggedOut)
  // Before the pairing is loaded there is nothing sound to compare with, and a repeated value
  // would pass for news.
  if (!tabletPair.loaded || !isNews) return
  pairingWished.emit({
    pingMinutes: pingMinutes ?? tabletPair.pingMinutes,
    connectLoggedOut: connectLoggedOut ?? tabletPair.connectLoggedOut,
  })
}
