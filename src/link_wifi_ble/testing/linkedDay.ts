import { simulatedDay } from '../../../sim/day.ts'
import { MINUTE, SECOND } from '../../core/units.ts'
import { engineLink } from '../../records/engine/engineLink.ts'

type Wish = Parameters<typeof simulatedDay>[0]

/** A driver off duty, whose phone has had a minute to find the truck's device. */
export async function linkedDay(wish: Wish = {}) {
  const day = await simulatedDay({ engineDevice: true, ...wish })
  await day.time.passes(MINUTE)
  return day
}

export const isLinked = () =>
  engineLink.deviceConnected && Date.now() - engineLink.lastIoSixMessageReport < 2 * SECOND
