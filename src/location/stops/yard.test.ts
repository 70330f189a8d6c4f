import { expect, onTestFinished, test } from 'vitest'
import { steppedTime } from '../../../sim/time.ts'
import { dayDelta, setHomeTimeZone } from '../../core/time/clock.ts'
import { jobList, YARD } from '../../records/route/jobList.ts'
import { DAY, dayOf, haltAt, stop } from './testing/road.ts'
import { noticeSpeed, noticeYard, yardNoticed } from './yard.ts'

const [YARD_AT, MILL_AT, OLD_YARD_AT] = [10, 30, 50]

test.each([
  { when: 'he is there', halts: [haltAt(YARD_AT, '7:00', '-')], notice: 'in yard' },
  {
    when: 'he is there again in the evening',
    halts: [haltAt(YARD_AT, '5:00', '6:00'), haltAt(MILL_AT, '6:30', '7:00'), haltAt(YARD_AT, '7:40', '-')],
    notice: 'in yard',
  },
  { when: 'he has left it', halts: [haltAt(YARD_AT, '7:00', '7:30')], notice: 'left yard' },
  { when: 'he goes on at full speed', halts: [haltAt(YARD_AT, '7:00', '-')], speed: 10, notice: 'left yard' },
  {
    when: 'he is at the mill since',
    halts: [haltAt(YARD_AT, '7:00', '7:30'), haltAt(MILL_AT, '7:50', '-')],
    notice: 'left yard',
  },
  {
    when: 'only yesterday, he had one there',
    halts: [haltAt(OLD_YARD_AT, '7:00', '-')],
    notice: 'left yard',
  },
])('$notice: $when', ({ halts, speed, notice }) => {
  steppedTime('2026-06-10T08:00')
  // The road's times are in UTC.
  setHomeTimeZone(0, true)
  const [yard, mill] = [stop('Yard', YARD_AT, { JobLocationBased: YARD }), stop('Mill', MILL_AT)]
  const old = stop('Yard', OLD_YARD_AT, { JobLocationBased: YARD, routeDay: dayDelta(DAY, -1) })
  jobList.joblistAll = [old, ...dayOf([yard, mill])]
  jobList.visits = halts
  const heard: string[] = []
  onTestFinished(yardNoticed.on((where) => heard.push(where)))
  noticeYard(speed)
  expect(heard).toEqual([notice])
})

test('without satellites, the speed of the engine tells that he has left', () => {
  const heard: string[] = []
  onTestFinished(yardNoticed.on((where) => heard.push(where)))
  for (const speed of [3, 10, 3]) noticeSpeed(speed)
  expect(heard).toEqual(['left yard'])
})
