import { expect, test } from 'vitest'
import { keptOf } from './lastRun.ts'

const STANDS = { settings: 'stand', log: 'stands', duty: 'goes on', route: 'stands' }
const SURE = { wasHis: true, wasHereLast: true, isLogInDoubt: false, isLogRecalled: false }

test.each([
  { who: 'comes back', facts: {}, kept: {} },
  {
    who: 'comes back after a colleague',
    facts: { wasHis: false },
    kept: { settings: 'begin anew', duty: 'as his log ends' },
  },
  {
    who: 'has had another phone',
    facts: { wasHereLast: false },
    kept: { log: 'is in doubt', duty: 'as his log ends', route: 'is dropped' },
  },
  {
    who: 'may have had another phone',
    facts: { isLogInDoubt: true },
    kept: { log: 'is in doubt', duty: 'as his log ends' },
  },
  {
    who: 'is to begin his log anew',
    facts: { isLogInDoubt: true, isLogRecalled: true },
    kept: { log: 'is dropped', duty: 'as his log ends' },
  },
])('of the last run of who $who stays: $kept', ({ facts, kept }) => {
  expect(keptOf({ ...SURE, ...facts })).toEqual({ ...STANDS, ...kept })
})
