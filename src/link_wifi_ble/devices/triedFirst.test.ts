/*
 * Checks the ranking in triedFirst: each row fills in a few sources over NOTHING, which has none,
 * and names the serial that must win.
 */
import { expect, test } from 'vitest'
import { type KnownDevices, triedFirst } from './triedFirst.ts'

const NOTHING: KnownDevices = { tablets: '', pairedByDriver: '', near: [], usual: '', unheard: [] }

const [HIS, LAST, ANY] = ['his', 'last', 'any'].map((serial) => ({
  serial,
  isHis: serial === 'his',
  wasLinked: serial === 'last',
}))

// Each row lacks the sources that won in the rows above it. In the near lists the weaker device
// stands first, so the place in the list can't explain the win.
test.each<[who: string, among: Partial<KnownDevices>]>([
  ['the tablet’s', { tablets: 'the tablet’s', pairedByDriver: 'paired', near: [HIS] }],
  ['paired', { pairedByDriver: 'paired', near: [HIS], usual: 'usual' }],
  ['his', { near: [ANY, LAST, HIS], usual: 'usual' }],
  ['last', { near: [ANY, LAST], usual: 'usual' }],
  ['usual', { near: [ANY], usual: 'usual' }],
  ['any', { near: [ANY], unheard: ['unheard'] }],
  ['unheard', { unheard: ['unheard', 'older'] }],
  ['', {}],
])('tried first: %s', (who, among) => {
  expect(triedFirst({ ...NOTHING, ...among })).toBe(who)
})
