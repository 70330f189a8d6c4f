import { expect, test } from 'vitest'
import { IN_PERSONAL_CONVEYANCE, NO_MOVE } from '../records/log/duty.ts'
import { DRIVING, OFF_DUTY, ON_DUTY } from '../records/log/elogRow.ts'
import { BY_CABLE, BY_NOBODY } from '../records/route/routeData.ts'
import { type Facts, judgeAboard } from './aboard.ts'

const ON_THE_ROAD: Facts = {
  currentDuty: DRIVING,
  moveType: NO_MOVE,
  phone: 'moves',
  mph: undefined,
  seatSaidBy: BY_NOBODY,
}

test.each<[string, Partial<Facts>, boolean]>([
  ['a dead device on the road', {}, true],
  ['at work', { currentDuty: ON_DUTY }, true],
  ['on his way home in his own car', { currentDuty: OFF_DUTY }, false],
  ['on his way home in the truck', { currentDuty: OFF_DUTY, moveType: IN_PERSONAL_CONVEYANCE }, true],
  ['a tablet that has left its cable', { currentDuty: ON_DUTY, seatSaidBy: BY_CABLE }, false],
  ['off duty in a truck that drives', { currentDuty: OFF_DUTY, mph: 50 }, true],
  ['while a mechanic drives the truck away', { mph: 50, phone: 'stands' }, false],
  ['without satellites', { mph: 50, phone: 'unknown' }, true],
  ['in another car beside the truck', { mph: 0 }, false],
  ['at a crawl', { mph: 4 }, true],
])('%s: aboard?', (_, facts, is) => {
  expect(judgeAboard({ ...ON_THE_ROAD, ...facts })).toBe(is)
})
