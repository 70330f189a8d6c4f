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

/** The fields that go to the carrier with each position. A field stays until it gets another value. */
const extras = record<PostExtras>(() => ({}))

export function addExtras(added: PostExtras): void {
  Object.assign(extras, added)
}

/** The position service's options, by what the driver does now. */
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
  // The key is stored with each position. A position may wait for a network while another driver signs in, and must stay the first one's.
  extras: { ...extras, ...presentDuty(), K: getPostKey() },
})

/** The fields hold a duty if the engine has sent some. The engine may be off since, so the present duty replaces it. */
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
