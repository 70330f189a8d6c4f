import { expect, test } from 'vitest'
import { judgeSpeed } from './speedRule.ts'

const limits = { forcedMph: 30, wait: 5000, waitUnasked: 20_000 }
const rolling = {
  mph: 12,
  movingFor: 6000,
  qualifies: true,
  mustBeAsked: false,
  isAsked: false,
  hasAgreed: false,
  unidentifiedMinutes: 0,
}
const asked = { mustBeAsked: true }

test.each([
  ['has rolled for a while', {}, 'broadcast'],
  ['has only just begun to', { movingFor: 5000 }, 'hold'],
  ['creeps', { mph: 5 }, 'hold'],
  ['is fast, but its driver sleeps', { mph: 60, qualifies: false }, 'hold'],
  ['rolls, and the carrier wants the question', { ...asked, movingFor: 0 }, 'ask'],
  ['waits for the answer at 30 mph', { ...asked, isAsked: true, mph: 30 }, 'hold'],
  ['waits for it at 31', { ...asked, isAsked: true, mph: 31 }, 'force'],
  ['has got a yes', { ...asked, hasAgreed: true }, 'broadcast'],
  ['has much unidentified driving', { ...asked, unidentifiedMinutes: 15 }, 'hold'],
  ['has so, and rolls on', { ...asked, unidentifiedMinutes: 15, movingFor: 20_001 }, 'broadcast'],
])('a truck that %s', (_, facts, verdict) => {
  expect(judgeSpeed({ ...rolling, ...facts }, limits)).toBe(verdict)
})
