/*
 * Checks that a waiter is held until its own gate opens, and that an open gate holds nobody.
 */
import { expect, test } from 'vitest'
import { gateOpened, openGate } from './gates.ts'

test('whoever waits at a gate passes when it opens, and later ones at once', async () => {
  const passed: string[] = []
  const early = gateOpened('deferredLogin').then(() => passed.push('early'))
  void gateOpened('deferredAgreement').then(() => passed.push('another gate'))
  // Gives promise callbacks a turn; otherwise the empty list would prove nothing.
  await Promise.resolve()
  expect(passed).toEqual([])

  openGate('deferredLogin')
  await early
  await gateOpened('deferredLogin')
  expect(passed).toEqual(['early'])
})
