// Which truck the phone rides in: the one whose device stays near, or whose engine tells its VIN, while it moves.
import { MINUTE } from '../../../core/text/units.ts'

export type TruckFacts = {
  engineMph: number
  gpsMph: number
  speedBroadcasting: boolean
  routeTruck: number
  /** The serial of the device in range, and the truck that carries it. Empty and -1 for none. */
  serial: string
  truckOfSerial: number
  /** By the strict count of nearby trucks, and by any of the lists of devices. */
  isOneTruckNear: boolean
  isOneDeviceNear: boolean
  /** The truck with the VIN that the connected engine tells; -1 for none. */
  truckOfVin: number
  companyHasFobs: boolean
  /** The route's truck has no device yet, and no other pairing waits for the server. */
  mayPair: boolean
  allowsUnpaired: boolean
  assignsByVin: boolean
  assignsFobs: boolean
}

export type TruckVerdict = {
  assign?: { truck: number; by: 'fob' | 'VIN' }
  pair?: string
  /** Look for trucks nearby, unless that was done within so many ms. */
  scanAfter?: number
  /** The truck moves without its device. */
  isSearching?: true
}

const FAST = 10

export function judgeTruck(facts: TruckFacts): TruckVerdict {
  const { engineMph, gpsMph, companyHasFobs, truckOfSerial, truckOfVin } = facts
  const isFast = engineMph > FAST || gpsMph > FAST
  const movesUnheard = !facts.speedBroadcasting && gpsMph > FAST
  const search: TruckVerdict = movesUnheard ? { isSearching: true, scanAfter: 10 * MINUTE } : {}
  // The list of nearby trucks may be old: it doesn't stop the phone's speed from standing in for a silent device.
  if (isFast && facts.allowsUnpaired && companyHasFobs && facts.isOneTruckNear)
    return { ...search, ...assigned(truckOfSerial, 'fob', facts) }
  if (isFast && facts.assignsByVin && truckOfVin > 0)
    return { ...search, ...assigned(truckOfVin, 'VIN', facts) }

  if (!movesUnheard && !(!companyHasFobs && engineMph > FAST && facts.assignsFobs)) return {}
  if (facts.isOneDeviceNear) return { isSearching: true, ...judgeOnlyDevice(facts) }
  return { isSearching: true, ...search }
}

const assigned = (truck: number, by: 'fob' | 'VIN', { routeTruck }: TruckFacts): TruckVerdict =>
  truck > 0 && truck !== routeTruck ? { assign: { truck, by } } : {}

function judgeOnlyDevice(facts: TruckFacts): TruckVerdict {
  if (!facts.serial) return { scanAfter: 2 * MINUTE }
  if (facts.truckOfSerial > 0) return assigned(facts.truckOfSerial, 'fob', facts)
  return facts.assignsFobs && facts.mayPair ? { pair: facts.serial } : {}
}
