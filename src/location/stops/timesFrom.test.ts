import { expect, test } from 'vitest'
import { dayDelta } from '../../core/time/clock.ts'
import { START_OF_ROUTE, type Visit } from '../../records/route/jobList.ts'
import { clock, DAY, dayOf, haltAt, latAt, RULES, stop, timesOf } from './testing/road.ts'
import { timesFrom } from './timesFrom.ts'

const begins = (mile: number, at: string, routeDay = DAY): Visit => ({
  ...haltAt(mile, at, at, routeDay),
  place: 'start',
})

/** His route ends five miles from home, where he is due at 17:00. He was at the mill, ten miles from home, from 8:00 to 8:30. */
test.each([
  { when: 'he stands there when all is done', halts: ['9:00 - 5'], ends: '9:00-9:00' },
  { when: 'he drives off again when all is done', halts: ['9:00 9:30 5'], ends: '9:00-9:00' },
  { when: 'he was there on his way to the mill only', halts: ['7:30 7:40 5'], ends: '' },
  { when: 'he was there at noon, with a stop left', isLeft: true, halts: ['12:00 12:30 5'], ends: '' },
  { when: 'he still stands at the mill, where it ends, too', mile: 10, halts: [], ends: '' },
  { when: 'he clocks out elsewhere', isLeft: true, halts: [], out: '16:00', ends: '16:00-16:00' },
])('the end of a route when $when: $ends', ({ isLeft, mile = 5, halts, out, ends }) => {
  const stops = [stop('Mill', 10), ...(isLeft ? [stop('Farm', 30)] : [])]
  const route = dayOf(stops, { JobLat: latAt(mile), JobLon: -90, ScheduleDate: clock('17:00') })
  const visits: Visit[] = [
    begins(0, '7:00'),
    ...[mile === 10 ? '8:00 - 10' : '8:00 8:30 10', ...halts].map((text) => {
      const [came, left, at] = text.split(' ')
      return haltAt(Number(at), came, left)
    }),
    ...(out ? [{ ...haltAt(50, out, out), by: 'driver', place: 'end' } as const] : []),
  ]
  const end = timesFrom(route, visits, clock('18:00'), RULES).at(-1)!
  expect(timesOf([{ ...end, ItemStart: 0 }])).toEqual([`End of Route ${ends}`.trim()])
})

test('a list that ends with a customer keeps his visit there when he clocks out elsewhere', () => {
  const out = { ...haltAt(50, '17:00', '17:00'), by: 'driver', place: 'end' } as const
  const route = timesFrom([stop('Mill', 10)], [haltAt(10, '8:00', '8:30'), out], clock('18:00'), RULES)
  expect(timesOf(route)).toEqual(['Mill 8:00 8:00-8:30'])
})

test.each([
  { said: {}, to: 'Farm' },
  { said: { Dairy: '8:10' }, to: 'Dairy' },
  { said: { Dairy: '8:20', Silo: '8:10' }, to: 'Dairy' },
  { said: { Dairy: '7:50' }, to: 'Farm' },
  { said: { Mill: '8:40' }, to: 'Farm' },
])('who leaves the mill, and has tapped "On my way" $said, drives to the $to', ({ said, to }) => {
  const saidAt = new Map(Object.entries(said))
  const stops = ['Silo', 'Mill', 'Farm', 'Dairy'].map((name, index) =>
    stop(name, 10 * index, { saidStart: saidAt.has(name) ? clock(saidAt.get(name)!) : undefined }),
  )
  const route = timesFrom(
    dayOf(stops),
    [begins(90, '7:00'), haltAt(10, '8:00', '8:30')],
    clock('9:00'),
    RULES,
  )
  const ahead = route.filter(({ ItemStart, ItemArrive }) => ItemStart && !ItemArrive)
  expect(timesOf(ahead)).toEqual([`${to} 8:30`])
})

test('a day begins where he began on that day; a list without such an item keeps its first stop in its place', () => {
  const visits = [begins(50, '-17:00', dayDelta(DAY, -1)), begins(3, '7:00')]
  const plan = dayOf([stop('Mill', 10)])
  const begun = (from: number) => timesFrom(plan.slice(from), visits, clock('9:00'), RULES)[0]
  expect(begun(0)).toMatchObject({ JobName: START_OF_ROUTE, JobLat: latAt(3), ItemArrive: clock('7:00') })
  expect(begun(1)).toMatchObject({ JobName: 'Mill', JobLat: latAt(10), ItemArrive: 0 })
})
