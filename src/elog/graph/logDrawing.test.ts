import { beforeEach, expect, test } from 'vitest'
import { HOUR, MINUTE } from '../../core/text/units.ts'
import { instantOf, setHomeTimeZone } from '../../core/time/clock.ts'
import type { LogItem, Violation } from '../../records/log/eLogData.ts'
import {
  DRIVING,
  type Duty,
  OFF_DUTY,
  ON_DUTY,
  PERSONAL_CONVEYANCE,
  SLEEPER,
  YARD_MOVE,
} from '../../records/log/elogRow.ts'
import type { GpsPoint } from '../../records/route/gpsList.ts'
import type { Overlay } from './bands.ts'
import { type DrawnDay, logDrawing } from './logDrawing.ts'
import { getTotalHours, getTotalHoursAll } from './totalHours.ts'

const CENTRAL = -6
const ARIZONA = -7

beforeEach(() => setHomeTimeZone(CENTRAL, false))

const dayOf = (month: number, day: number) => instantOf({ year: 2024, month, day })

function drawn(day: number, duties: [Duty, from: number, to: number][], more: Partial<DrawnDay> = {}) {
  const items = duties.map(
    ([status, from, to]) =>
      ({
        status,
        exemptStatus: status,
        startTime: day + from * HOUR,
        endTime: day + to * HOUR,
        reason: '',
      }) as LogItem,
  )
  return { day, items, specialMove: [], border: [], asExempt: false, ...more }
}

const move = (day: number, status: number, from: number, to: number) => ({
  status,
  startTime: day + from * HOUR,
  endTime: day + to * HOUR,
  reason: '',
})

/** The lines along the lanes, in hours of a 24-hour day. Special moves are marked. Lines between two lanes are left out. */
const stretches = (day: DrawnDay) =>
  logDrawing(day)
    .lines.filter(({ lane, toLane }) => lane === toLane)
    .map(({ lane, from, to, isMove }) => [lane, from * 24, to * 24, ...(isMove ? ['move'] : [])])

test.each([
  {
    when: 'a yard move is the whole duty',
    duties: [
      [DRIVING, 0, 6],
      [ON_DUTY, 6, 9],
      [OFF_DUTY, 9, 24],
    ],
    moves: [[YARD_MOVE, 6, 9]],
    line: [
      [DRIVING, 0, 6],
      [ON_DUTY, 6, 9, 'move'],
      [OFF_DUTY, 9, 24],
    ],
  },
  {
    when: 'personal conveyance lies within a rest',
    duties: [[SLEEPER, 0, 24]],
    moves: [[PERSONAL_CONVEYANCE, 12, 18]],
    line: [
      [SLEEPER, 0, 12],
      [OFF_DUTY, 12, 18, 'move'],
      [SLEEPER, 18, 24],
    ],
  },
  {
    when: 'a special move has no duty under it',
    duties: [[OFF_DUTY, 0, 6]],
    moves: [[YARD_MOVE, 6, 9]],
    line: [[OFF_DUTY, 0, 6]],
  },
] as {
  when: string
  duties: [Duty, number, number][]
  moves: [number, number, number][]
  line: unknown[]
}[])('the duty line, when $when', ({ duties, moves, line }) => {
  const day = dayOf(6, 5)
  const specialMove = moves.map(([status, from, to]) => move(day, status, from, to))
  expect(stretches(drawn(day, duties, { specialMove }))).toEqual(line)
})

test('the line changes its lane where a duty follows at once, and stops where the log has a gap', () => {
  const day = drawn(dayOf(6, 5), [
    [OFF_DUTY, 0, 6],
    [DRIVING, 6, 12],
    [ON_DUTY, 18, 24],
  ])
  const changes = logDrawing(day).lines.filter(({ lane, toLane }) => lane !== toLane)
  expect(changes).toEqual([{ from: 0.25, to: 0.25, lane: OFF_DUTY, toLane: DRIVING, isMove: false }])
})

test('special moves are named where there is room', () => {
  const day = dayOf(6, 5)
  const specialMove = [6, 7, 8, 12].map((hour) => move(day, YARD_MOVE, hour, hour + 0.5))
  const { names } = logDrawing(drawn(day, [[ON_DUTY, 0, 24]], { specialMove }))
  expect(names.map(({ at }) => Math.floor(at * 24))).toEqual([6, 8, 12])
})

test('a duty change shows at the end of the log before its row is there', () => {
  const driving = drawn(dayOf(6, 5), [[DRIVING, 0, 12]])
  expect(stretches({ ...driving, present: DRIVING }).at(-1)).toEqual([DRIVING, 12, 12])
  const changed = { from: 0.5, to: 0.5, lane: DRIVING, toLane: ON_DUTY, isMove: false }
  expect(logDrawing({ ...driving, present: ON_DUTY }).lines).toContainEqual(changed)
  expect(logDrawing(drawn(dayOf(6, 5), [], { present: ON_DUTY })).lines).toEqual([])
})

test.each([
  { zone: CENTRAL, noDst: false, month: 3, day: 10, hours: [0, 1, 3, 4], length: 23 },
  { zone: CENTRAL, noDst: false, month: 11, day: 3, hours: [0, 1, 1, 2], length: 25 },
  { zone: ARIZONA, noDst: true, month: 11, day: 3, hours: [0, 1, 2, 3], length: 24 },
])('a day of $length hours fills the graph, each time under its own hour', ({ zone, noDst, ...date }) => {
  setHomeTimeZone(zone, noDst)
  const day = dayOf(date.month, date.day)
  const rest = move(day, 201, 3, date.length)
  const drawing = logDrawing(drawn(day, [[OFF_DUTY, 3, date.length]], { border: [rest] }))

  expect(drawing.hours.slice(0, 4).map(({ hour }) => hour)).toEqual(date.hours)
  expect(drawing.hours).toHaveLength(date.length)
  // The duty line and what lies over it agree.
  const from = drawing.hours[3].at
  expect(drawing.lines).toEqual([expect.objectContaining({ from, to: 1 })])
  expect(drawing.bands).toEqual([{ kind: 'border', from, to: 1 }])
})

test('the track shades the time in Canada, and the time north of 60 once more', () => {
  const day = dayOf(6, 5)
  const point = (hour: number, country: string, lat = 50) =>
    ({ ts: day + hour * HOUR, country, lat }) as GpsPoint
  const track = [
    point(-1, 'CA'),
    point(0, 'US'),
    // Alone, a point has no length, and it must not reach over to the next one.
    point(3, 'CA'),
    point(4, 'US'),
    point(12, 'CA'),
    point(15, 'CA', 61),
    point(18, 'CA', 61),
    point(25, 'CA'),
  ]
  const over: Overlay = { violations: [], track, exemptions: [], now: day }
  expect(logDrawing(drawn(day, [[DRIVING, 0, 24]], { over })).bands).toEqual([
    { kind: 'canada', from: 0.5, to: 0.75 },
    { kind: 'northOf60', from: 0.625, to: 0.75 },
  ])
})

test('violations are shown even on a day without duties, and exempt time only until now', () => {
  const day = dayOf(6, 5)
  const violation = { startViolation: day + 6 * HOUR, endViolation: day + 12 * HOUR } as Violation
  const over: Overlay = { violations: [violation], track: [], exemptions: ['waiting'], now: day + 18 * HOUR }
  const band = { kind: 'violation', from: 0.25, to: 0.5 }
  expect(logDrawing(drawn(day, [], { over })).bands).toEqual([band])

  const waiting = drawn(day, [[ON_DUTY, 12, 24]], { over })
  waiting.items[0].waitTime = 'W'
  expect(logDrawing(waiting).bands).toEqual([band, { kind: 'waiting', from: 0.5, to: 0.75 }])
})

test('the hours of the lanes are rounded one by one, their sum as a whole', () => {
  const minutes = (lane: Duty, from: number) => [lane, (from * MINUTE) / HOUR, ((from + 20) * MINUTE) / HOUR]
  const { items } = drawn(dayOf(6, 5), [minutes(OFF_DUTY, 0), minutes(SLEEPER, 20), minutes(DRIVING, 40)] as [
    Duty,
    number,
    number,
  ][])
  expect([OFF_DUTY, SLEEPER, DRIVING, ON_DUTY].map((lane) => getTotalHours(items, lane as Duty))).toEqual([
    '0.33',
    '0.33',
    '0.33',
    '0.00',
  ])
  expect(getTotalHoursAll(items)).toBe('1.00')
})
