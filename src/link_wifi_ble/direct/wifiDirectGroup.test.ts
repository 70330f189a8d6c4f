/*
 * Tests the states that guard the phone's group, against a phone whose answers each test can
 * replace. The state belongs to the module and outlives a test, so each one calls aPhone, where
 * initGroup sets it back to INITED. From there calls from here and reports from the phone both
 * move it.
 */
import { expect, test } from 'vitest'
import { signal } from '../../core/signal.ts'
import type { WifiDirect } from '../../platform/links/wifi.ts'
import { type Phone, usePhone } from '../../platform/phone.ts'
import { done, refused } from '../../platform/tried.ts'
import { createGroup, type GroupState, initGroup, removeGroup } from './wifiDirectGroup.ts'

const RECORD = { ssid: 'DIRECT-truck', passphrase: 'p' }

async function aPhone(given: Partial<WifiDirect> = {}) {
  const heard: GroupState[] = []
  const connected = signal<boolean>()
  const wifiDirect: WifiDirect = {
    init: async () => done(undefined),
    onConnected: connected.on,
    createGroup: async () => done(RECORD),
    removeGroup: async () => done(undefined),
    ...given,
  }
  // The phone has nothing but wifiDirect, which is all that these functions use.
  usePhone({ wifiDirect } as Phone)
  await initGroup((state) => heard.push(state))
  return { heard, reports: connected.emit }
}

const wrong = (state: GroupState) => ({
  ok: false,
  why: 'wrong state',
  detail: `Invalid operation for this socket state: ${state}`,
})

test('one group at a time', async () => {
  await aPhone()
  expect(await removeGroup()).toEqual(wrong('INITED'))
  // Not awaited: createGroup sets CREATING before its first await, so the second call already
  // finds it busy.
  const first = createGroup()
  expect(await createGroup()).toEqual(wrong('CREATING'))
  expect(await first).toEqual(done(RECORD))
  expect(await createGroup()).toEqual(wrong('CREATED'))
  expect(await removeGroup()).toEqual(done(undefined))
  expect(await createGroup()).toEqual(done(RECORD))
})

test('after a failure the group can be made, or removed, again', async () => {
  // The first removal fails and puts the state back to CREATED, which lets the second one through.
  const answers = [refused('failed'), done(undefined)]
  await aPhone({ removeGroup: async () => answers.shift()! })
  await createGroup()
  expect(await removeGroup()).toEqual(refused('failed'))
  expect(await removeGroup()).toEqual(done(undefined))

  await aPhone({ createGroup: async () => refused('failed') })
  await createGroup()
  // The phone's own failure comes back, not "wrong state": the failed attempt has left the state
  // at REMOVED.
  expect(await createGroup()).toEqual(refused('failed'))
})

test('the phone reports a group that came or went by itself', async () => {
  const { heard, reports } = await aPhone()
  reports(true)
  expect(await createGroup()).toEqual(wrong('CREATED'))
  reports(false)
  // Both entries come from reports; the refused call in between adds none.
  expect(heard).toEqual(['CREATED', 'REMOVED'])
  expect(await createGroup()).toEqual(done(RECORD))
})
