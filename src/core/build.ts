import { type BuildSettings, buildSettings, type Flag } from './buildSettings.ts'
import { record } from './record.ts'
import { MINUTE, SECOND } from './text/units.ts'

export type EditionFlags = BuildSettings['edition']

/** The build with these flags in place of its own. */
export function buildOf(flags: Partial<EditionFlags> = {}) {
  const edition = { ...buildSettings.edition, ...flags }
  const { agriculture, ogm, passenger, teamDriver, shortHaulDriver, construction, waste, cmv } = edition
  const categories = [agriculture, ogm, passenger, teamDriver, shortHaulDriver, construction, waste, cmv]
  /** Agriculture-server mode. */
  const server40: Flag = categories.includes(1) ? 1 : 0
  return { ...buildSettings.product, ...edition, server40 }
}

/** Nobody writes it while the app runs; a test puts `buildOf` another edition in. */
export const build = record(() => buildOf())

type Trades = Pick<EditionFlags, 'ogm' | 'shortHaulDriver' | 'construction' | 'waste' | 'passenger'>

/** The editions for carriers that stay near their terminal. */
export const isShortHaulBuild = (edition: Trades = build) =>
  isShortHaulFreight(edition) || Boolean(edition.passenger)

/** Those of them that haul goods. */
export const isShortHaulFreight = ({ ogm, shortHaulDriver, construction, waste }: Trades = build) =>
  Boolean(ogm || shortHaulDriver || construction || waste)

/** What the driver reads when the engine device sends no data. */
export function pluginNoDataMsg(): string {
  if (build.vexaeld) return 'Unable to receive plugin data'
  return build.canadaSpecific ? 'Plugin power malfunction' : 'Plugin power on or out of range'
}

/** Around a stop, in miles. */
export const stopDistances = () =>
  build.agriculture
    ? { MAXIMUM_ARRIVAL_DISTANCE: 1, DISTANCE_FOR_DEPARTING: 1, DISTANCE_FOR_DEPARTING2: 1.1 }
    : { MAXIMUM_ARRIVAL_DISTANCE: 0.15, DISTANCE_FOR_DEPARTING: 0.2, DISTANCE_FOR_DEPARTING2: 0.5 }

/** In force until the server's settings bring others. Written by server/ and, from stored settings, config/. */
export const tuning = record(() => ({
  /** The position service. The shortest interval is the longer one; both go to the service so. */
  g_locationUpdateInterval: 5 * SECOND,
  g_fastestLocationUpdateInterval: 15 * SECOND,
  /** m */
  g_distanceFilter: 1,
  /** m */
  g_stationaryRadius: 50,
  /** min */
  g_stopTimeout: 15,
  /** min */
  g_stopDetectionDelay: 15,
  g_disableElasticity: false,

  g_BackGroundGetLoc: 5 * MINUTE,
  /** m: a less exact position is neither stored nor used for stops. */
  g_MaxAccuracyConsidered: 2000,
  g_sinceLastLatLon: 5 * SECOND,
  /** m */
  g_Minimum_Save_Dist: 10,
  g_GPSStatusWaitTime: MINUTE,

  g_BackgroundUpload_initial: 10 * SECOND,
  g_BackgroundUpload: MINUTE,
  apiTimeout: 30 * SECOND,

  /** m */
  MAXIMUM_ACCURACY_TO_LEAVE_POLYGON: 25,
  /** Days of log that the phone holds, repairs and tests for certification. */
  LOCAL_DAYS_BACK: 14,
}))
