/*
 * Timers ask the phone for a position, so that a truck that stands still is heard of too. The
 * rapid ping asks at each tick whether the truck is at work, while the pairing pings go out
 * without that question. Both end in the same step, which hands the extras to the tracker and then
 * asks for a point. What the last tick saw is kept between ticks, because the end of work shows
 * only as a change. Both starts read their interval once, so settings and pairing must be known
 * before them.
 */
import { takeTruck } from '../../config/lookups/routeVehicle.ts'
import { configNumber, setConfigSettingsStr } from '../../config/settings.ts'
import { hasDriver } from '../../config/signIn.ts'
import { build } from '../../core/build.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { DAY_UNIX, MINUTE, SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import { phone } from '../../platform/phone.ts'
import { engineHeard } from '../../records/engine/engineHeard.ts'
import { motion } from '../../records/engine/motion.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { duty } from '../../records/log/duty.ts'
import { type Duty, OFF_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { getBackgroundPoint, setGPSConfig } from '../tracker.ts'
import { pingExtras } from './postFields.ts'

const { after, every } = ownTimers()

/** The carrier hears of a truck at work also while it stands. */
export function startRapidPing(): void {
  // White-label editions ping once a day, whatever the server says.
  if (build.vexaeld) void setConfigSettingsStr('RAPID_GPS_FREQUENCY', DAY_UNIX)
  // A later change of the setting doesn't reach this timer until startRapidPing runs again.
  every('rapid ping', configNumber('RAPID_GPS_FREQUENCY'), () => {
    // The ping names the route's truck, which for a paired tablet is always its own.
    if (tabletPair.assetID) takeTruck(tabletPair.assetID)
    // The truck is taken before pingExtras runs, since the extras carry the route's truck id.
    if (isAtWork(Date.now())) void ping({ p: pingExtras() })
  })
}

/**
 * The state at the last tick, and when a tick first saw ignition or duty end. Starting with off
 * and off duty keeps the first tick from taking a truck at rest for one that has just stopped.
 */
const seen = record(() => ({ isIgnitionOn: false, duty: OFF_DUTY as Duty, ignitionOffAt: 0, offDutyAt: 0 }))

/**
 * Asking changes `seen`, so a second caller between ticks would use up a change that the timer
 * should notice. An end is dated by the tick that finds it, up to one interval after it happened.
 */
function isAtWork(now: number): boolean {
  const isIgnitionOn = obdData.ignitionOn === true
  const isOnDuty = duty.currentDuty > SLEEPER
  if (seen.isIgnitionOn && !isIgnitionOn) seen.ignitionOffAt = now
  if (seen.duty > SLEEPER && !isOnDuty) seen.offDutyAt = now
  // This must follow the two comparisons above, which need the old values.
  Object.assign(seen, { isIgnitionOn, duty: duty.currentDuty })

  const ends = [seen.ignitionOffAt, seen.offDutyAt]
  const justEnded = ends.some((at) => timeSince(at, now) < configNumber('STOP_RAPID_GPS_WAIT_TIME'))
  const justMoved = tabletPair.assetID !== 0 && motion.elapsedStationaryTime < tabletPair.connectLoggedOut
  // Duty counts only with a driver signed in, and ignition only with an engine device heard. The
  // last two reasons need neither, so a truck can ping on after its driver has signed out.
  return (isOnDuty && hasDriver()) || (isIgnitionOn && engineHeard() !== 'none') || justEnded || justMoved
}

/**
 * Without a driver the tracker is put to rest again. The five seconds run from the start of the
 * ping, not from the arrival of the point.
 */
async function ping(extras: Record<string, string>): Promise<void> {
  const service = phone.backgroundPosition
  if (!hasDriver()) after('rest after a ping', 5 * SECOND, () => service?.changePace(false))
  await setGPSConfig(extras)
  await getBackgroundPoint()
}

/** In agriculture, a paired tablet tells where its truck is also while nobody drives it. */
export function startPairingPing(): void {
  if (!build.agriculture || tabletPair.pingMinutes === 0) return
  deviceLog(`TABPAIR: Setting tablet pairing ping M=${tabletPair.pingMinutes}`, 'always')
  after('first pairing ping', 30 * SECOND, pingPaired)
  after('second pairing ping', MINUTE, pingPaired)
  every('pairing ping', tabletPair.pingMinutes * MINUTE, pingPaired)
}

/**
 * The pace is raised before the point is asked for, and ping lowers it again when nobody is signed
 * in.
 */
function pingPaired(): void {
  deviceLog(`TABPAIR: Running tablet pairing ping M=${tabletPair.pingMinutes}`, 'always')
  void phone.backgroundPosition?.changePace(true)
  void ping({})
}
