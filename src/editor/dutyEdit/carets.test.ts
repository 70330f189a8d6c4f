import { beforeEach, expect, test } from 'vitest'
import { HOUR, MINUTE } from '../../core/text/units.ts'
import { dayDelta, instantOf, setHomeTimeZone } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { type Carets, caretsOf, dragged, isSecondTime, picked, quarterOf, stepped } from './carets.ts'

const DAYS = {
  ordinary: { year: 2026, month: 6, day: 10 },
  spring: { year: 2026, month: 3, day: 8 },
  autumn: { year: 2026, month: 11, day: 1 },
}
type DayName = keyof typeof DAYS

beforeEach(() => setHomeTimeZone(-6, false))

const midnight = (name: DayName) => instantOf(DAYS[name])
/** In hours since midnight, as a stopwatch counts them. */
const carets = (day: number, start: number, end: number): Carets => ({
  start: day + start * HOUR,
  end: day + end * HOUR,
})
/** The end of the day is 24:00. */
const clockText = (time: number, day: number) =>
  time === dayDelta(day, 1) ? '24:00' : formatDate(time, 'HH:mm')
const textOf = ({ start, end }: Carets, day: number) => `${clockText(start, day)}-${clockText(end, day)}`

test.each<{ name: DayName; row: [number, number]; shown: string; stored?: [number, number] }>([
  { name: 'ordinary', row: [8.1, 24], shown: '08:06-24:00' },
  { name: 'ordinary', row: [23.9, 24], shown: '23:54-24:00' },
  { name: 'autumn', row: [20, 25], shown: '19:00-24:00' },
  { name: 'autumn', row: [3, 4], shown: '02:00-03:00' },
  { name: 'spring', row: [2, 23], shown: '03:00-24:00' },
  { name: 'ordinary', row: [-2, 26], shown: '00:00-24:00', stored: [0, 24] },
])('a row from $row.0 to $row.1 h of a day in $name opens as $shown and keeps its time', (open) => {
  const day = midnight(open.name)
  const { start: startTime, end: endTime } = carets(day, ...open.row)
  const opened = caretsOf({ startTime, endTime }, day)
  expect(textOf(opened, day)).toBe(open.shown)
  expect(opened).toEqual(carets(day, ...(open.stored ?? open.row)))
})

test.each<{ caret: 'start' | 'end'; to: number; becomes: string }>([
  { caret: 'start', to: 9.11, becomes: '09:00-12:00' },
  { caret: 'start', to: 9.13, becomes: '09:15-12:00' },
  { caret: 'start', to: 15, becomes: '11:45-12:00' },
  { caret: 'start', to: -3, becomes: '00:00-12:00' },
  { caret: 'end', to: 7, becomes: '08:00-08:15' },
  { caret: 'end', to: 30, becomes: '08:00-24:00' },
])('dragged to $to h, the $caret caret gives $becomes', ({ caret, to, becomes }) => {
  const day = midnight('ordinary')
  expect(textOf(dragged(carets(day, 8, 12), caret, day + to * HOUR, day), day)).toBe(becomes)
})

test('a step goes to the quarter beside, also from between two', () => {
  const day = midnight('ordinary')
  const from = { start: day + 8 * HOUR + 7 * MINUTE, end: day + 12 * HOUR }
  expect(textOf(stepped(from, 'start', 'later', day), day)).toBe('08:15-12:00')
  expect(textOf(stepped(from, 'start', 'earlier', day), day)).toBe('08:00-12:00')
  expect(textOf(stepped(from, 'end', 'later', day), day)).toBe('08:07-12:15')
  const short = { start: from.start, end: from.start + MINUTE }
  expect(textOf(stepped(short, 'end', 'later', day), day)).toBe('08:07-08:15')
  expect(textOf(stepped(short, 'start', 'earlier', day), day)).toBe('08:00-08:08')
})

test.each<{ caret: 'start' | 'end'; at: [number, number]; becomes: string }>([
  { caret: 'start', at: [9, 7], becomes: '09:07-12:00' },
  { caret: 'start', at: [12, 0], becomes: '12:00-12:15' },
  { caret: 'start', at: [23, 55], becomes: '23:55-24:00' },
  { caret: 'end', at: [0, 5], becomes: '00:00-00:05' },
  { caret: 'end', at: [0, 0], becomes: '08:00-24:00' },
])('picked as $at, the $caret gives $becomes', ({ caret, at: [hour, minute], becomes }) => {
  const day = midnight('ordinary')
  expect(textOf(picked(carets(day, 8, 12), caret, { hour, minute }, day), day)).toBe(becomes)
})

test.each([
  { at: [10, 7], becomes: '10:00' },
  { at: [10, 8], becomes: '10:15' },
  { at: [10, 52], becomes: '10:45' },
  { at: [10, 53], becomes: '11:00' },
  { at: [23, 53], becomes: '00:00' },
])('to the quarter, $at is $becomes on each day', ({ at: [hour, minute], becomes }) => {
  for (const day of [midnight('ordinary'), midnight('spring'), midnight('autumn')]) {
    const { start } = picked(carets(day, 5, 22), 'start', quarterOf({ hour, minute }), day)
    expect(clockText(start, day)).toBe(becomes)
  }
})

test('in autumn a picked 1:40 is in the hour where the caret stands', () => {
  const day = midnight('autumn')
  const pick = (end: number) => picked(carets(day, 0, end), 'end', { hour: 1, minute: 40 }, day).end
  expect([pick(1.5), pick(2.5)]).toEqual([day + 100 * MINUTE, day + 160 * MINUTE])
  expect([pick(1.5), pick(2.5)].map(isSecondTime)).toEqual([false, true])
})

test('each quarter of an hour of a day can be reached and comes back from its text', () => {
  for (const name of Object.keys(DAYS) as DayName[]) {
    const day = midnight(name)
    const nextDay = dayDelta(day, 1)
    let reached = { start: day, end: day + 15 * MINUTE }
    for (let steps = 0; reached.end < nextDay; steps++) {
      expect(reached.end).toBe(day + (steps + 1) * 15 * MINUTE)
      const [hour, minute] = clockText(reached.end, day).split(':').map(Number)
      expect(picked(reached, 'end', { hour, minute }, day)).toEqual(reached)
      reached = stepped(reached, 'end', 'later', day)
    }
  }
})
