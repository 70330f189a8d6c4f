// Which truck the phone rides in: the one that the only engine device on board belongs to, or the one with the VIN that the engine tells.
export type TruckFacts = {
  engineMph: number
  gpsMph: number
  /** Fast for long enough to have left the other trucks behind. */
  isUnderWay: boolean
  speedBroadcasting: boolean
  routeTruck: number
  /** The carrier's list, the VIN or the driver has named this engine as the route truck's. */
  isHis: boolean
  /** The serial of the only device on board, and the truck that carries it. Empty and -1 for none. */
  serial: string
  truckOfSerial: number
  /** The truck with the VIN that the connected engine tells; -1 for none. */
  truckOfVin: number
  companyHasFobs: boolean
  /** The route's truck has no device yet, and no other pairing waits for the server. */
  mayPair: boolean
  /** These three are the carrier's settings. With all of them off, the truck stays as it is while a device tells its speed. */
  allowsUnpaired: boolean
  assignsByVin: boolean
  assignsFobs: boolean
}

export type TruckVerdict = {
  assign?: { truck: number; by: 'fob' | 'VIN' }
  pair?: string
  /** The truck moves, and no device tells its speed. */
  isSearching?: true
}

export const FAST = 10

export function judgeTruck(facts: TruckFacts): TruckVerdict {
  const { engineMph, gpsMph, companyHasFobs, truckOfSerial, truckOfVin } = facts
  const movesUnheard = !facts.speedBroadcasting && gpsMph > FAST
  // `isSearching` goes into each verdict, also if a truck is found: the phone's own speed must stand in for the silent device.
  const search: TruckVerdict = movesUnheard ? { isSearching: true } : {}
  if ((facts.allowsUnpaired || !facts.speedBroadcasting) && truckOfSerial > 0)
    return { ...search, ...assigned(truckOfSerial, 'fob', facts) }
  if (facts.assignsByVin && facts.isUnderWay && truckOfVin > 0)
    return { ...search, ...assigned(truckOfVin, 'VIN', facts) }

  if (!movesUnheard && !(!companyHasFobs && engineMph > FAST && facts.assignsFobs)) return {}
  const isNew = facts.serial && truckOfSerial <= 0 && facts.assignsFobs && facts.mayPair
  return { isSearching: true, ...(isNew && { pair: facts.serial }) }
}

const assigned = (truck: number, by: 'fob' | 'VIN', { routeTruck, isHis }: TruckFacts): TruckVerdict =>
  truck !== routeTruck && !isHis ? { assign: { truck, by } } : {}
