import { expect, test } from 'vitest'
import { at, row, rowsOf, textOf } from '../../elog/testing/testLog.ts'
import { IN_PERSONAL_CONVEYANCE, IN_YARD_MOVE, type MoveType, NO_MOVE } from '../../records/log/duty.ts'
import { OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import { carryOn, runOut, withoutFuture } from './runningDuty.ts'

type Case = { what: string; log: string; duty: string; moveType?: MoveType; after: string }

test.each<Case>([
  { what: 'goes on', log: 'on 0-10', duty: 'on 10-10:01', after: 'on 0-10:01' },
  { what: 'follows another', log: 'on 0-10:01', duty: 'off 10-10:01', after: 'on 0-10, off 10-10:01' },
  { what: 'follows one of this minute', log: 'on 10-10:01', duty: 'off 10-10:01', after: 'off 10-10:01' },
  {
    what: 'follows driving of this minute',
    log: 'drive 10-10:01',
    duty: 'on 10-10:01',
    after: 'drive 10-10:01',
  },
  { what: 'was never told', log: 'off 0-9', duty: 'on 10-10:01', after: 'off 0-9, on 9-10:01' },
  { what: 'begins an empty day', log: '', duty: 'off 10-10:01', after: 'off 0-10:01' },
  {
    what: 'crosses midnight',
    log: 'drive 20-23:59',
    duty: 'drive 24-24:01',
    after: 'drive 20-24, drive 24-24:01',
  },
  { what: 'changes at midnight', log: 'drive 20-24', duty: 'on 24-24:01', after: 'drive 20-24, on 24-24:01' },
  {
    what: 'follows a night without the app',
    log: 'on 8-18',
    duty: 'off 32-32:01',
    after: 'on 8-18, off 24-32:01',
  },
  {
    what: 'becomes a yard move',
    log: 'on 0-10:01',
    duty: 'on 10-10:01',
    moveType: IN_YARD_MOVE,
    after: 'on 0-10, on 10-10:01, yard 10-10:01',
  },
  {
    what: 'stays a yard move',
    log: 'on 0-10, yard 0-10',
    duty: 'on 10-10:01',
    moveType: IN_YARD_MOVE,
    after: 'on 0-10:01, yard 0-10:01',
  },
  {
    what: 'ends a yard move',
    log: 'on 0-10:01, yard 0-10:01',
    duty: 'on 10-10:01',
    after: 'on 0-10, yard 0-10, on 10-10:01',
  },
  {
    what: 'goes home after midnight',
    log: 'off 20-24, pc 20-24',
    duty: 'off 24-24:01',
    moveType: IN_PERSONAL_CONVEYANCE,
    after: 'off 20-24, pc 20-24, off 24-24:01, pc 24-24:01',
  },
])('a duty that $what', ({ log, duty, moveType = NO_MOVE, after }) => {
  expect(textOf(carryOn(rowsOf(log), { row: row(duty), moveType }))).toBe(after)
})

const AT_WORK = { duty: ON_DUTY, isChosen: false } as const
const PARKED = { duty: OFF_DUTY, isChosen: true } as const

test.each([
  { log: 'off 0-9', before: 'off', after: 'off 0-10' },
  { log: 'drive 0-9', before: 'drive', after: 'drive 0-10' },
  { log: 'drive 0-9', before: 'drive', slept: AT_WORK, after: 'drive 0-9:06, on 9:06-10' },
  { log: 'drive 0-9:55', before: 'drive', slept: AT_WORK, after: 'drive 0-10' },
  { log: 'drive 0-9', before: 'drive', slept: PARKED, after: 'drive 0-9, off 9-10' },
  { log: 'off 0-10:01', before: 'on', after: 'off 0-10:01' },
  { log: '', before: 'off', after: 'off 0-10' },
  { log: '', before: 'drive', slept: AT_WORK, after: 'on 0-10' },
])('$log and $before before a change at 10 (asleep: $slept) make $after', ({ log, before, slept, after }) => {
  const present = { row: row(`${before} 10-10:01`), moveType: NO_MOVE } as const
  expect(textOf(runOut(rowsOf(log), present, slept))).toBe(after)
})

test('driving that the phone slept through ends after midnight, on its own log day and where the truck is now', () => {
  const before = { row: row('drive 26-26:01', { city: 'Dallas' }), moveType: NO_MOVE } as const
  const log = runOut([row('drive 20-23:57', { city: 'Tulsa', reason: 'Night run' })], before, AT_WORK)
  expect(textOf(log)).toBe('drive 20-24, drive 24-24:03, on 24:03-26')
  expect(log.map(({ city, reason }) => [city, reason])).toEqual([
    ['Tulsa', 'Night run'],
    ['Dallas', ''],
    ['Dallas', ''],
  ])
})

test('what a clock ran ahead goes, but for events of other kinds', () => {
  const log = rowsOf('on 0-11, yard 10-11, off 11-12, violation 9-11')
  expect(textOf(withoutFuture(log, at('10')))).toBe('on 0-10, violation 9-11')
})
