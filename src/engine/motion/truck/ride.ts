// Which devices are near, and which ride along. In a yard and at a truck stop many are heard; on the road only the truck's own stays.
import { record } from '../../../core/record.ts'
import { MINUTE, SECOND } from '../../../core/text/units.ts'
import { isDue } from '../../../core/time/timeSince.ts'
import { engineHeard } from '../../../records/engine/engineHeard.ts'
import { engineLink, type NearbyDevice } from '../../../records/engine/engineLink.ts'

/** At 10 mph the truck has left behind by then whatever stood beside it. */
const OUT_OF_THE_YARD = 30 * SECOND

/** The phone listens once a minute. */
export const FORGOTTEN_AFTER = 100 * SECOND

const TIME_TO_LINK = 3 * MINUTE

/** Since when the truck has been fast without a break; Infinity while it isn't. */
const ride = record(() => ({ since: Infinity }))

export function followRide(isFast: boolean): void {
  ride.since = isFast ? Math.min(ride.since, Date.now()) : Infinity
}

export const isNear = ({ heardAt }: NearbyDevice) => !isDue(heardAt, FORGOTTEN_AFTER)

export const isUnderWay = () => Date.now() - ride.since > OUT_OF_THE_YARD

/** Who meets another truck on the road hears it once. */
export const ridesAlong = ({ heardAt, heardSince }: NearbyDevice) =>
  heardAt - Math.max(ride.since, heardSince) > OUT_OF_THE_YARD

/** What talks to the phone; or else what it hears for so long that it would have linked to it if it could: an engine tells more. */
export function devicesOnBoard(): NearbyDevice[] {
  const heard = engineLink.devices.filter(ridesAlong)
  const linked = heard.filter(({ wasLinked }) => wasLinked)
  if (engineHeard() === 'talks' && linked.length > 0) return linked
  return heard.filter(({ heardAt }) => heardAt - ride.since > TIME_TO_LINK)
}
