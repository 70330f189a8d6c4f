import { expect, test } from 'vitest'
import { dayDelta } from '../../core/time/clock.ts'
import type { Visit } from '../../records/route/jobList.ts'
import { nearestStop } from './geofences.ts'
import { servedDay } from './servedDay.ts'
import { clock, DAY, haltAt, RULES, stop } from './testing/road.ts'
import { hear } from './visits.ts'

const dayOf = (time: string) => dayDelta(clock('0:00'), Math.floor(Number.parseInt(time, 10) / 24))

/** Each stop is "due mile", or "due mile left from": he left it at that time, and had stood at that mile. */
test.each([
  { when: 'he was at yesterday', stops: ['-16:00 10 -16:00 10', '32:00 10'], isOf: 1 },
  { when: 'he was at yesterday, late', stops: ['-3:30 10 -3:30 10', '46:00 10'], isOf: 1 },
  { when: 'he was at in the morning', stops: ['10:00 10 10:00 10', '25:00 10'], isOf: 1 },
  { when: 'he was at from half a mile off', stops: ['10:00 10 10:00 10.5', '25:00 10'], isOf: 0 },
  { when: 'he has slept at, and is due at now', stops: ['22:00 10 4:00 10', '37:00 10'], isOf: 0 },
  {
    when: 'he has slept at, and is due at now, in one building with one of tomorrow',
    stops: ['22:00 10.001 4:00 10.001', '37:00 10'],
    isOf: 0,
  },
  { when: 'he has just left', stops: ['20:00 10 20:00 10', '25:00 10'], isOf: 0 },
  { when: 'he is due at since yesterday', stops: ['-2:00 10', '46:00 10'], isOf: 0 },
  { when: 'this load comes to a day late', stops: ['-2:00 10 22:00 10', '46:00 10'], isOf: 0 },
  { when: 'he is due at each day', stops: ['-4:00 10', '10:00 10', '32:00 10'], isOf: 0 },
  {
    when: 'he is due at each day, and was at yesterday',
    stops: ['-16:00 10 -16:00 10', '8:00 10', '32:00 10'],
    isOf: 0,
  },
  { when: 'he was due at yesterday', stops: ['-16:00 10'], isOf: 0 },
  { when: 'he seems to have been at after this halt', stops: ['8:00 10 22:00 10', '32:00 10'], isOf: 0 },
  { when: 'nobody had planned', stops: ['32:00 30'], isOf: 0 },
  { when: 'is due, and stands before the door of tomorrow', stops: ['20:00 10.05', '32:00 10'], isOf: 0 },
  { when: 'is next to one of tomorrow', stops: ['8:00 10.02', '32:00 9.97'], isOf: 0 },
  {
    when: 'is due tomorrow, 160 m from one that he still has to serve',
    stops: ['20:00 10.1', '32:00 10'],
    isOf: 1,
  },
  { when: 'is due tomorrow, 80 m from one of today', stops: ['8:00 10.05 8:30 10.05', '41:00 10'], isOf: 1 },
  {
    when: 'he has served from the other door of its building',
    stops: ['8:00 10.01 8:30 10.01', '8:00 10 8:30 10.01', '32:00 10'],
    isOf: 1,
  },
  {
    when: 'he seemed to have served from next door',
    stops: ['8:00 10.05 10:00 10.05', '7:00 10 10:00 10.05', '25:00 10'],
    isOf: 0,
  },
])('a halt at 21:00 at a customer that $when is for day $isOf', ({ stops, isOf }) => {
  const visits: Visit[] = []
  const plan = stops.map((text) => {
    const [due, mile, left, from] = text.split(' ')
    if (left) visits.push(haltAt(Number(from), left, left, dayOf(left)))
    return stop('Mill', Number(mile), { routeDay: dayOf(due), ScheduleDate: clock(due) })
  })
  const halt = haltAt(10, '21:00', '-')
  const nearest = nearestStop(plan, halt, RULES.MAXIMUM_ARRIVAL_DISTANCE)
  for (const item of plan) if (item.JobLat === nearest?.JobLat) item.JobID = 700
  expect(servedDay({ ...halt, place: 700 }, visits, { ...RULES, stops: plan })).toBe(dayOf(`${24 * isOf}:00`))
})

test.each([
  { when: 'the office has only planned since', place: 'elsewhere', isOf: 0 },
  { when: 'he knew', place: 700, isOf: 1 },
] as const)("a halt at the door of tomorrow's customer is for day $isOf if $when", ({ place, isOf }) => {
  const due = { JobID: 700, routeDay: dayOf('24:00'), ScheduleDate: clock('32:00') }
  const rules = { ...RULES, stops: [stop('Mill', 10, due)] }
  expect(servedDay({ ...haltAt(10, '21:00', '21:30'), place }, [], rules)).toBe(dayOf(`${24 * isOf}:00`))
})

test("a halt at today's customer is today's, though he brought a load there a day early, as his new phone hears from the carrier", () => {
  const due = { JobID: 700, routeDay: DAY, ScheduleDate: clock('20:00') }
  const [came, left] = ['-8:00', '-7:00'].map(clock)
  const today = stop('Mill', 10, { ...due, ItemStart: came, ItemArrive: came, ItemDepart: left })
  const tomorrow = stop('Mill', 10, { ...due, routeDay: dayOf('24:00'), ScheduleDate: clock('25:00') })
  const rules = { ...RULES, stops: [today, tomorrow] }
  const halt = { ...haltAt(10, '23:00', '23:30'), place: 700 }
  expect(servedDay(halt, hear([], [today]), rules)).toBe(DAY)
})
