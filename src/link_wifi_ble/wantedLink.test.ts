/*
 * Lays a few facts over `CALM` and asks `wantedLink` for its decision, one table for each kind of
 * answer: a road with the time between attempts, no road, or `as it is`. `CALM` by itself gives a
 * link over Bluetooth LE with an attempt each minute, so a row names only what differs from that.
 */
import { expect, test } from 'vitest'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { type LinkFacts, wantedLink } from './wantedLink.ts'

/** A driver off duty looks at his phone; nobody has heard the truck's device yet. */
const CALM: LinkFacts = {
  road: 'Bluetooth LE',
  isLentOut: false,
  coDriverDrives: false,
  isSignedIn: true,
  isSigningOut: false,
  isSleeping: false,
  isNeeded: false,
  isAtWork: false,
  isTrucksTablet: false,
  isTruckAbandoned: false,
  isInUse: true,
  isLeftAlone: false,
  isWifiTaken: false,
  wasHeard: false,
  isJustAwake: false,
  isWatched: false,
}
const BY_WIFI: Partial<LinkFacts> = { road: 'access point' }
const IN_GROUP: Partial<LinkFacts> = { road: 'Wi-Fi Direct' }
/**
 * With nobody signed in, `isTrucksTablet` alone decides whether a link is missed; need and sleep
 * aren't asked.
 */
const WITHOUT_DRIVER: Partial<LinkFacts> = { isSignedIn: false, isTrucksTablet: true }

/**
 * The order of the checks in `patience` shows in these times. An unused phone waits 15 minutes,
 * but once the device was heard its road's pause comes first, 10 seconds over Bluetooth LE. A
 * watched page comes before both.
 */
const LINKED: [when: string, facts: Partial<LinkFacts>, every: number][] = [
  ['he looks at his phone', {}, MINUTE],
  ['he looks at the page that tests it', { isWatched: true }, 5 * SECOND],
  ['he works', { isAtWork: true }, 10 * SECOND],
  ['he rests, and the phone lies unused', { isInUse: false }, 15 * MINUTE],
  ['the device was lost while he rests', { isInUse: false, wasHeard: true }, 10 * SECOND],
  ['an older device was lost', { ...BY_WIFI, wasHeard: true }, 30 * SECOND],
  ['no adapter has answered', { road: 'Bluetooth serial', isAtWork: true, wasHeard: true }, MINUTE],
  ['he has asked for it in the berth', { isSleeping: true, isNeeded: true }, MINUTE],
  ['he sleeps, and has a group for the device', { ...IN_GROUP, isSleeping: true }, MINUTE],
  ["a truck's own tablet starts", { ...WITHOUT_DRIVER, isJustAwake: true }, 10 * SECOND],
  ["a page needs the Wi-Fi that this road doesn't", { isWifiTaken: true }, MINUTE],
]

test.each(LINKED)('the phone links when %s', (_, facts, every) => {
  // The road is read from the merged facts, so a row that sets another road also expects that one.
  const { road } = { ...CALM, ...facts }
  expect(wantedLink({ ...CALM, ...facts })).toMatchObject({ road, every })
})

/**
 * An explicit `road: undefined` overwrites the road of `CALM` in the spread. Rows with `isAtWork`
 * show that a reason against the link outweighs work.
 */
const UNLINKED: [when: string, facts: Partial<LinkFacts>][] = [
  ['no device is chosen', { road: undefined }],
  ['his colleague drives', { coDriverDrives: true, isAtWork: true }],
  ['he signs out', { isSigningOut: true }],
  ['the internet has its turn', { ...BY_WIFI, isWifiTaken: true, isAtWork: true }],
  ['the phone has long lain still', { ...IN_GROUP, isLeftAlone: true }],
  ['the truck has long stood without a driver', { ...WITHOUT_DRIVER, isTruckAbandoned: true }],
]

test.each(UNLINKED)('the link ends when %s', (_, facts) => {
  expect(wantedLink({ ...CALM, ...facts })).not.toHaveProperty('road')
})

// These cases return before any reason or pause is looked at, so even a driver at work changes
// nothing while the link is lent out.
test.each<[string, Partial<LinkFacts>]>([
  ['the device gets a new program', { isLentOut: true, isAtWork: true }],
  ['he sleeps, and nothing has needed the engine', { isSleeping: true }],
  ["nobody is signed in on a driver's own phone", { isSignedIn: false }],
])('the link is let be when %s', (_, facts) => {
  expect(wantedLink({ ...CALM, ...facts })).toBe('as it is')
})
