// Which devices are near, and which ride along. In a yard and at a truck stop many are heard; on the road only the truck's own stays.
import { record } from '../../../core/record.ts'
import { MINUTE, SECOND } from '../../../core/text/units.ts'
import { isDue } from '../../../core/time/timeSince.ts'
import { engineHeard } from '../../../records/engine/engineHeard.ts'
import { engineLink, type NearbyDevice } from '../../../records/engine/engineLink.ts'

/** After this time at 10 mph, the truck has left behind all others that stood beside it. */
const OUT_OF_THE_YARD = 30 * SECOND

const TIME_TO_LINK = 3 * MINUTE

/** In town, a truck stands so long again and again. */
const HALT_IN_TRAFFIC = 2 * MINUTE

/** `since`: when the truck set out; Infinity while it isn't fast. */
const ride = record(() => ({ since: Infinity, beganAt: 0, fastAt: 0 }))

export function followRide(isFast: boolean): void {
  if (isFast && isDue(ride.fastAt, HALT_IN_TRAFFIC)) ride.beganAt = Date.now()
  if (isFast) ride.fastAt = Date.now()
  ride.since = isFast ? ride.beganAt : Infinity
}

/** When the truck set out, or went on after a longer halt than in traffic. */
export const setOutAt = () => ride.beganAt

/** The driver changes trucks, or nobody looks any more whether he halts. Else another device of the yard would seem to have ridden along. */
export const endRide = () => void Object.assign(ride, { since: Infinity, fastAt: 0 })

/** The phone listens once a minute. */
export const isNear = ({ heardAt }: NearbyDevice) => !isDue(heardAt, 100 * SECOND)

export const isUnderWay = () => Date.now() - ride.since > OUT_OF_THE_YARD

/** Whether the device was heard on the road so long that it must ride in this truck. That of an oncoming truck is heard once. */
export const ridesAlong = ({ heardAt, heardSince }: NearbyDevice) =>
  heardAt - Math.max(ride.since, heardSince) > OUT_OF_THE_YARD

/**
 * The devices in this truck: the one that talks to the phone, or else all that ride along. Those count only after three minutes. By then the
 * phone would have linked to one if it could, and its engine tells more than a device that is only heard.
 */
export function devicesOnBoard(): NearbyDevice[] {
  const heard = engineLink.devices.filter(ridesAlong)
  const linked = heard.filter(({ wasLinked }) => wasLinked)
  if (engineHeard() === 'talks' && linked.length > 0) return linked
  return heard.filter(({ heardAt }) => heardAt - ride.since > TIME_TO_LINK)
}
