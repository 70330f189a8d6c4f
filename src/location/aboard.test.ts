import { expect, test } from 'vitest'
import { IN_PERSONAL_CONVEYANCE, NO_MOVE } from '../records/log/duty.ts'
import { DRIVING, OFF_DUTY, ON_DUTY, SLEEPER } from '../records/log/elogRow.ts'
import { type Facts, judgeAboard } from './aboard.ts'

const ON_THE_ROAD: Facts = {
  currentDuty: DRIVING,
  moveType: NO_MOVE,
  phone: 'moves',
  mph: undefined,
  hasLeftByCable: false,
  hasSeat: false,
  isParked: false,
}

test.each<[string, Partial<Facts>, string]>([
  ['a dead device on the road', {}, 'yes'],
  ['minutes after the halt', { isParked: true }, 'perhaps'],
  ['at work', { currentDuty: ON_DUTY }, 'perhaps'],
  ['at work beside the driver', { currentDuty: ON_DUTY, hasSeat: true }, 'yes'],
  ['in the berth beside the driver', { currentDuty: SLEEPER, hasSeat: true }, 'yes'],
  ['alone, after a rest in the berth', { currentDuty: SLEEPER }, 'perhaps'],
  ['on his way home in his own car', { currentDuty: OFF_DUTY }, 'no'],
  ['on his way home in the truck', { currentDuty: OFF_DUTY, moveType: IN_PERSONAL_CONVEYANCE }, 'yes'],
  ['a tablet that has left its cable', { hasLeftByCable: true }, 'no'],
  ['off duty in a truck that drives', { currentDuty: OFF_DUTY, mph: 50 }, 'yes'],
  ['while a mechanic drives the truck away', { mph: 50, phone: 'stands' }, 'no'],
  ['without satellites', { mph: 50, phone: 'unknown' }, 'yes'],
  ['in another car beside the truck', { mph: 0 }, 'no'],
  ['at a crawl', { mph: 4 }, 'yes'],
])('%s: aboard?', (_, facts, is) => {
  expect(judgeAboard({ ...ON_THE_ROAD, ...facts })).toBe(is)
})
