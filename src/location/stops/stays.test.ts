import { expect, test } from 'vitest'
import { clock, dayOf, drive, haltAt, RULES, seen, stop, timesOf } from './testing/road.ts'
import { timesFrom } from './timesFrom.ts'
import type { Visits } from './visits.ts'

/** Halts near the mill, each "from until" or "from until miles from its door". */
const haltsOf = (texts: string[]): Visits => [
  { ...haltAt(0, '5:00', '5:30'), place: 'start' },
  ...texts.map((text) => {
    const [came, left, miles = '0.02'] = text.split(' ')
    return haltAt(10 + Number(miles), came, left)
  }),
]

test.each([
  { when: 'he was sent away until his appointment', due: '8:00', halts: ['6:20 6:28', '7:15 8:17'], is: 1 },
  {
    when: 'he was early, and passes a red light there later',
    due: '11:00',
    halts: ['6:20 6:50', '10:58 10:59'],
    is: 0,
  },
  { when: 'he waited at a red light there before', due: '9:00', halts: ['8:40 8:42', '9:30 9:50'], is: 1 },
  { when: 'he fuelled 200 m away before', due: '9:00', halts: ['6:20 6:30 0.125', '7:20 7:50'], is: 1 },
  { when: 'he came back for a forgotten paper', due: '9:00', halts: ['8:00 8:20', '8:50 8:55'], is: 0 },
  { when: 'he has his lunch next door', due: '9:00', halts: ['9:02 9:06', '12:00 12:30'], is: 0 },
  {
    when: 'he spends the evening nearer to the door',
    due: '9:00',
    halts: ['9:10 9:40 0.06', '17:00 18:00 0.01'],
    is: 0,
  },
])("the mill's visit when $when", ({ due, halts, is }) => {
  const plan = dayOf([stop('Mill', 10, { ScheduleDate: clock(due) })])
  const [, mill] = timesFrom(plan, haltsOf(halts), clock('20:00'), RULES)
  expect(mill.ItemArrive).toBe(clock(halts[is].split(' ')[0]))
})

test('on a street with a door every 60 metres, each has its visit, also while he is there', () => {
  const names = ['One', 'Two', 'Three', 'Four']
  const street = names.map((name, index) => stop(name, 10 + index * 0.04, { ScheduleDate: clock('8:00') }))
  const halts = ['8:00 at 10', '8:05 at 10.04', '8:10 at 10.08']
  const told = timesOf(
    drive(dayOf(street), ['7:00 at 0', '7:10 at 1, 20 m/s', '7:11 at 2, 20 m/s', ...halts].map(seen)),
  )
  expect(told.slice(1, -1)).toEqual(['One 7:10 8:00-8:05', 'Two 8:05 8:05-8:10', 'Three 8:10 8:10', 'Four'])
})
