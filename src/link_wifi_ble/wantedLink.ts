// Decides whether the phone is linked to an engine device now. `keepLink` acts on it.
import { MINUTE, SECOND } from '../core/text/units.ts'
import type { WantedRoad } from './linkState.ts'

export type LinkFacts = {
  /** The road to the kind of device that the settings name; undefined without one. */
  road?: WantedRoad
  /** The truck finder uses the link, or a firmware update does. */
  isLentOut: boolean
  coDriverDrives: boolean
  isSignedIn: boolean
  /** The driver's log is on its way to the carrier before he is signed out. */
  isSigningOut: boolean
  isSleeping: boolean
  /** Since the app started, the engine was asked for or heard. Or the phone rides in a moving truck now. */
  isNeeded: boolean
  isAtWork: boolean
  /** The tablet is paired to one truck, and is linked even if no driver is signed in. */
  isTrucksTablet: boolean
  /** Nobody is signed in, the truck has stood for long, and the device's stored records are fetched. */
  isTruckAbandoned: boolean
  /** Somebody uses the phone, or it rides in a moving truck. */
  isInUse: boolean
  /** The driver rests, and the phone has lain still for longer than the carrier lets a Wi-Fi Direct group live. */
  isLeftAlone: boolean
  /** It is the internet's turn on the phone's Wi-Fi, or a page needs it. */
  isWifiTaken: boolean
  /** The engine has spoken since the app started. */
  wasHeard: boolean
  isJustAwake: boolean
  /** A page shows whether the device is found. */
  isWatched: boolean
}

/**
 * `every`: the time between two attempts, in ms. Without a road there shall be no link; `why` tells the device log the reason. `as it is`:
 * neither open nor close one.
 */
export type WantedLink = { road?: WantedRoad; every: number; why: string } | 'as it is'

const AGAINST: [reason: string, isSo: (facts: LinkFacts) => boolean][] = [
  ['no engine device is chosen', ({ road }) => road === undefined],
  ['the other driver has the engine', ({ coDriverDrives }) => coDriverDrives],
  ['the truck stands without a driver', ({ isTruckAbandoned }) => isTruckAbandoned],
  ['the log is sent first', ({ isSigningOut }) => isSigningOut],
  ["the phone's Wi-Fi is the internet's", ({ road, isWifiTaken }) => road === 'access point' && isWifiTaken],
  ['the phone is left alone', ({ road, isLeftAlone }) => road === 'Wi-Fi Direct' && isLeftAlone],
]

export function wantedLink(facts: LinkFacts): WantedLink {
  const { road, isLentOut, isSignedIn, isTrucksTablet, isSleeping, isNeeded } = facts
  // Over Wi-Fi Direct the phone keeps its internet, so the device may stay linked while the driver sleeps.
  const mayWake = !isSleeping || road === 'Wi-Fi Direct'
  const isMissed = isSignedIn ? isNeeded || mayWake : isTrucksTablet
  if (isLentOut || !isMissed) return 'as it is'
  const every = patience(facts)
  const [against] = AGAINST.find(([, isSo]) => isSo(facts)) ?? []
  return against ? { every, why: against } : { road, every, why: `over ${road}` }
}

/** The time between two attempts to find a device that is missed. Bluetooth serial tries by itself until none of the adapters has answered. */
const PAUSES: Record<WantedRoad, number> = {
  'Bluetooth LE': 10 * SECOND,
  'access point': 30 * SECOND,
  'Wi-Fi Direct': 30 * SECOND,
  'Bluetooth serial': MINUTE,
}

/** The time between two attempts. A phone that lies unused beside a resting driver tries seldom, to save its battery. */
function patience({
  road,
  wasHeard,
  isAtWork,
  isInUse,
  isTrucksTablet,
  isJustAwake,
  isWatched,
}: LinkFacts): number {
  if (isWatched) return 5 * SECOND
  if (isTrucksTablet && isJustAwake) return 10 * SECOND
  if (road && (wasHeard || isAtWork)) return PAUSES[road]
  return isInUse ? MINUTE : 15 * MINUTE
}
