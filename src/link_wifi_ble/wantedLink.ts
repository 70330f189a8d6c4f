// What makes the phone link to an engine device now, and what speaks against it. `keepLink` brings it about.
import { MINUTE, SECOND } from '../core/text/units.ts'
import type { WantedRoad } from './road.ts'

export type LinkFacts = {
  /** To a device of the chosen family; undefined without one. */
  road?: WantedRoad
  /** The truck finder goes from one device to the next, or the truck's gets a new program. */
  isLentOut: boolean
  coDriverDrives: boolean
  isSignedIn: boolean
  /** His log is on its way to the carrier before he leaves. */
  isSigningOut: boolean
  isSleeping: boolean
  /** Somebody has asked for the engine in this run, or heard it, or the truck takes the phone along. */
  isNeeded: boolean
  isAtWork: boolean
  /** The tablet belongs to one truck, and is linked without a driver, too. */
  isTrucksTablet: boolean
  /** Its truck has long stood without a driver, and the device has no more to tell. */
  isTruckAbandoned: boolean
  /** The phone is handled, or rides. */
  isInUse: boolean
  /** It has stood still for as long as the carrier lets a group live. */
  isLeftAlone: boolean
  /** The app can't join the device's network, or it is the internet's turn, or a page needs the Wi-Fi. */
  isWifiTaken: boolean
  /** In this run. */
  wasHeard: boolean
  isFirstMinute: boolean
  /** A page shows whether the device is found. */
  isWatched: boolean
}

/** `every`: how often a device that isn't linked is tried. */
export type WantedLink = { road: WantedRoad; every: number } | { none: string } | 'as it is'

const AGAINST: [reason: string, isSo: (facts: LinkFacts) => boolean][] = [
  ['the other driver has the engine', ({ coDriverDrives }) => coDriverDrives],
  ['the truck stands without a driver', ({ isTruckAbandoned }) => isTruckAbandoned],
  ['the log is sent first', ({ isSigningOut }) => isSigningOut],
  ["the phone's Wi-Fi is the internet's", ({ road, isWifiTaken }) => road === 'access point' && isWifiTaken],
  ['the phone is left alone', ({ road, isLeftAlone }) => road === 'Wi-Fi Direct' && isLeftAlone],
]

export function wantedLink(facts: LinkFacts): WantedLink {
  const { road, isLentOut, isSignedIn, isTrucksTablet, isSleeping, isNeeded } = facts
  // A device in a group of the phone leaves him the internet, so it is linked while he sleeps, too.
  const mayWake = !isSleeping || road === 'Wi-Fi Direct'
  const isMissed = isSignedIn ? isNeeded || mayWake : isTrucksTablet
  if (isLentOut || !isMissed) return 'as it is'
  if (!road) return { none: 'no engine device is chosen' }
  const against = AGAINST.find(([, isSo]) => isSo(facts))
  return against ? { none: against[0] } : { road, every: patience(facts) }
}

/** A phone that lies unused beside a resting driver saves its battery. */
function patience(facts: LinkFacts): number {
  const { road, wasHeard, isAtWork, isInUse, isTrucksTablet, isFirstMinute, isWatched } = facts
  if (isWatched) return 5 * SECOND
  if (isTrucksTablet && isFirstMinute) return 10 * SECOND
  // That link comes back by itself, unless none of the paired adapters answers.
  const isSerial = road === 'Bluetooth serial'
  if (wasHeard && !isSerial) return (road === 'Bluetooth LE' ? 10 : 30) * SECOND
  if (isAtWork && !isSerial) return 30 * SECOND
  return isAtWork || isInUse ? MINUTE : 15 * MINUTE
}
