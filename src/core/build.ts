import { type BuildSettings, buildSettings, type Flag } from './buildSettings.ts'
import { record } from './record.ts'
import { MINUTE, SECOND } from './text/units.ts'

export type EditionFlags = BuildSettings['edition']

/** The build's product and edition; a test replaces some of its flags. */
export function buildOf(flags: Partial<EditionFlags> = {}) {
  const edition = { ...buildSettings.edition, ...flags }
  const { agriculture, ogm, passenger, teamDriver, shortHaulDriver, construction, waste, cmv } = edition
  const categories = [agriculture, ogm, passenger, teamDriver, shortHaulDriver, construction, waste, cmv]
  /** 1 where the app works with the agriculture server, whose routes and stops follow rules of their own. */
  const server40: Flag = categories.includes(1) ? 1 : 0
  return { ...buildSettings.product, ...edition, server40 }
}

/** Never changes while the app runs. A test assigns another edition: `Object.assign(build, buildOf({ waste: 1 }))`. */
export const build = record(() => buildOf())

type Trades = Pick<EditionFlags, 'ogm' | 'shortHaulDriver' | 'construction' | 'waste' | 'passenger'>

/** The editions for carriers that stay near their terminal. */
export const isShortHaulBuild = (edition: Trades = build) =>
  isShortHaulFreight(edition) || Boolean(edition.passenger)

/** The short-haul editions for goods: all but the bus edition. */
export const isShortHaulFreight = ({ ogm, shortHaulDriver, construction, waste }: Trades = build) =>
  Boolean(ogm || shortHaulDriver || construction || waste)

/** The driver enters his name, carrier and DOT number himself, in the quick set-up. In the other editions only the office can. */
export const areDetailsDriversOwn = () => build.liteVer === 1 || build.server40 === 1

/** What the driver reads when the engine device sends no data. */
export function pluginNoDataMsg(): string {
  if (build.vexaeld) return 'Unable to receive plugin data'
  return build.canadaSpecific ? 'Plugin power malfunction' : 'Plugin power on or out of range'
}

/**
 * Distances from a stop, in miles. The truck has arrived when it is nearer than the first. It has left when it drives beyond the
 * second, or is beyond the third at any speed. Two stops no farther apart than the last are neighbours: who halts once may have been at both.
 */
export const stopDistances = () =>
  build.agriculture
    ? { MAXIMUM_ARRIVAL_DISTANCE: 1, DISTANCE_FOR_DEPARTING: 1, DISTANCE_FOR_DEPARTING2: 1.1, NEXT_DOOR: 1.1 }
    : {
        MAXIMUM_ARRIVAL_DISTANCE: 0.15,
        DISTANCE_FOR_DEPARTING: 0.2,
        DISTANCE_FOR_DEPARTING2: 0.5,
        NEXT_DOOR: 0.06,
      }

/** These values count until the server's settings bring others. Written by server/ and, from stored settings, config/. */
export const tuning = record(() => ({
  /** The wanted time between two positions. */
  locationInterval: 5 * SECOND,
  /** The least time between two, although it is longer than the wanted one. The position service of a browser ignores it. */
  fastestLocationInterval: 15 * SECOND,
  /** m */
  distanceFilter: 1,
  /** m */
  stationaryRadius: 50,
  /** min */
  stopTimeout: 15,
  /** min */
  stopDetectionDelay: 15,
  disableElasticity: false,

  /** While the position service is silent, the app itself asks for a position about so often. */
  pollingPeriod: 5 * MINUTE,
  /** m. A less exact position is neither stored nor used for stops. */
  worstAccuracy: 2000,
  /** The job clock takes the last known position if it is no older than this. */
  freshFor: 5 * SECOND,
  /** How long an error of the position service lasts before the driver is told. */
  gpsErrorShownAfter: MINUTE,

  firstUploadAfter: 10 * SECOND,
  uploadPeriod: MINUTE,
  apiTimeout: 30 * SECOND,

  /** How many past days the phone holds, repairs and tests for certification. */
  LOCAL_DAYS_BACK: 14,
}))
