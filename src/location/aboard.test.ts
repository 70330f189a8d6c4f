/*
 * Puts `aboard` through situations in which engine, duty, cable and phone contradict each other or
 * fall silent. Each row starts from reset records with the driver driving, changes what differs,
 * and then asks with the phone's motion passed in, so the phone's own positions play no part.
 */
import { beforeEach, expect, test } from 'vitest'
import { resetRecords } from '../core/record.ts'
import { deviceSpoke, linkOpened } from '../records/engine/engineHeard.ts'
import { obdData } from '../records/engine/obdData.ts'
import { type DutyState, duty, IN_PERSONAL_CONVEYANCE } from '../records/log/duty.ts'
import { DRIVING, OFF_DUTY, ON_DUTY } from '../records/log/elogRow.ts'
import { BY_CABLE, routeData } from '../records/route/routeData.ts'
import { aboard } from './aboard.ts'
import type { PhoneMotion } from './motionSpeed.ts'

beforeEach(() => {
  resetRecords()
  does({ currentDuty: DRIVING })
})

const does = (doing: Partial<DutyState>) => Object.assign(duty, doing)
/**
 * A speed heard just now makes `aboard` judge by engine and phone, and leave the duty aside.
 */
const hears = (rawSpeed: number) => {
  linkOpened('Bluetooth LE')
  deviceSpoke()
  Object.assign(obdData, { rawSpeed, speedHeardAt: Date.now() })
}

// With a phone that moves, an engine at 0 means another car, while 4 counts as aboard on either
// side of `movingEngineMph`.
test.each<[string, boolean, () => unknown, PhoneMotion?]>([
  ['a dead device on the road', true, () => undefined],
  ['at work', true, () => does({ currentDuty: ON_DUTY })],
  ['on his way home in his own car', false, () => does({ currentDuty: OFF_DUTY })],
  [
    'on his way home in the truck',
    true,
    () => does({ currentDuty: OFF_DUTY, moveType: IN_PERSONAL_CONVEYANCE }),
  ],
  ['a tablet that has left its cable', false, () => Object.assign(routeData, { seatSaidBy: BY_CABLE })],
  ['off duty in a truck that drives', true, () => does({ currentDuty: OFF_DUTY }) && hears(50)],
  ['while a mechanic drives the truck away', false, () => hears(50), 'stands'],
  ['without satellites', true, () => hears(50), 'unknown'],
  ['in another car beside the truck', false, () => hears(0)],
  ['at a crawl', true, () => hears(4)],
])('%s: aboard, %s', (_, is, happens, phone = 'moves') => {
  happens()
  expect(aboard(phone)).toBe(is)
})
