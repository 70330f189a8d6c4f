import { configNumber } from '../config/settings.ts'
import { tuning } from '../core/build.ts'
import { SEND_GPS_PTS } from '../core/commands.ts'
import { record } from '../core/record.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import type { TrackerOptions } from '../platform/senses/backgroundPosition.ts'
import { engineLink } from '../records/engine/engineLink.ts'
import { tabletPair } from '../records/engine/tabletPair.ts'
import { duty } from '../records/log/duty.ts'
import { SLEEPER } from '../records/log/elogRow.ts'
import { getRequestAPI } from '../server/hosts/addresses.ts'
import { getPostKey, pingsForNobody } from './post/postFields.ts'

export type PostExtras = NonNullable<TrackerOptions['extras']>

/** What travels with each position: a value stays until another of its name replaces it. */
const extras = record<PostExtras>(() => ({}))

export function addExtras(added: PostExtras): void {
  Object.assign(extras, added)
}

/** How the position service works from now on. */
export const serviceOptions = (): TrackerOptions => ({
  ...(isAtRest() ? RARELY : often()),
  ...(pingsForNobody() ? NOBODY_THERE : someoneThere()),
  notification: { title: 'ELD', text: 'Tracking Active' },
  disableElasticity: tuning.disableElasticity,
  heartbeatSeconds: heartbeat() / SECOND,
  stopOnTerminate: false,
  startOnBoot: true,
  newestFirst: configNumber('GET_GPSPTS_REVERSE_ORDER') === 1,
  url: getRequestAPI(),
  params: { FUNC: SEND_GPS_PTS },
  // The key is kept with the position: one that waits for a network belongs to the driver of then, not to the next one.
  extras: { ...extras, ...presentDuty(), K: getPostKey() },
})

/** The engine that last told it may be off by now. */
const presentDuty = () => 'currentduty' in extras && { currentduty: duty.currentDuty }

export const isAtRest = () => duty.currentDuty <= SLEEPER && engineLink.pluginSleeping

const RARELY = {
  locationUpdateIntervalMs: MINUTE,
  fastestLocationUpdateIntervalMs: MINUTE,
  distanceFilterMeters: 100,
  stopDetectionDelayMinutes: 0,
}

const often = () => ({
  locationUpdateIntervalMs: tuning.locationInterval,
  fastestLocationUpdateIntervalMs: tuning.fastestLocationInterval,
  distanceFilterMeters: tuning.distanceFilter,
  stopDetectionDelayMinutes: tuning.stopDetectionDelay,
})

const NOBODY_THERE = { stationaryRadiusMeters: 500, stopTimeoutMinutes: 1 }

const someoneThere = () => ({
  stationaryRadiusMeters: tuning.stationaryRadius,
  stopTimeoutMinutes: tuning.stopTimeout,
})

function heartbeat(): number {
  if (!tabletPair.assetID) return 5 * MINUTE
  return (tabletPair.pingMinutes || 60) * MINUTE
}
