/*
 * Runs `keptOf` over the cases of a returning or new driver. A row gives only the facts that
 * differ from `SURE` and the results that differ from `STANDS`.
 */
import { expect, test } from 'vitest'
import { keptOf } from './lastRun.ts'

const STANDS = { settings: 'stand', log: 'stands', duty: 'goes on', route: 'stands' }
const SURE = { wasHis: true, lastPhone: 'this one', isLogInDoubt: false, isLogRecalled: false } as const

test.each([
  { who: 'comes back', facts: {}, kept: {} },
  {
    who: 'comes back after a colleague',
    facts: { wasHis: false },
    kept: { settings: 'begin anew', duty: 'as logged' },
  },
  {
    who: 'has had another phone',
    facts: { lastPhone: 'another one' },
    kept: { log: 'is in doubt', duty: 'taken over', route: 'is old' },
  },
  {
    who: 'signs in for the first time',
    facts: { wasHis: false, lastPhone: 'none' },
    kept: { settings: 'begin anew', log: 'is in doubt', duty: 'as logged', route: 'is old' },
  },
  {
    who: 'may have had another phone',
    facts: { lastPhone: 'unknown' },
    kept: { log: 'is in doubt', duty: 'in doubt', route: 'may be old' },
  },
  {
    who: 'comes back before his log has joined the carrier’s',
    facts: { isLogInDoubt: true },
    kept: { log: 'is in doubt', duty: 'in doubt' },
  },
  {
    who: 'is to begin his log anew',
    facts: { isLogInDoubt: true, isLogRecalled: true },
    kept: { log: 'is dropped', duty: 'in doubt' },
  },
] as const)('of the last run of who $who stays: $kept', ({ facts, kept }) => {
  // `toEqual` compares the whole result, so a part that a row leaves out must stand. For
  // `lastPhone: 'unknown'` the log is no longer sure: the duty becomes 'in doubt' although
  // `wasHis` holds, while the settings stand.
  expect(keptOf({ ...SURE, ...facts })).toEqual({ ...STANDS, ...kept })
})
