import { expect, test } from 'vitest'
import { at, row, rowsOf, textOf } from '../../elog/testing/testLog.ts'
import { IN_PERSONAL_CONVEYANCE, IN_YARD_MOVE, type MoveType, NO_MOVE } from '../../records/log/duty.ts'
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
    after: 'on 8-18, off 18-24, off 24-32:01',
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

test.each([
  { log: 'off 0-9', before: 'off', after: 'off 0-10' },
  { log: 'drive 0-9', before: 'drive', after: 'drive 0-10' },
  { log: 'off 0-10:01', before: 'on', after: 'off 0-10:01' },
  { log: '', before: 'off', after: 'off 0-10' },
])('$log and $before before a change at 10 make $after', ({ log, before, after }) => {
  const present = { row: row(`${before} 10-10:01`), moveType: NO_MOVE } as const
  expect(textOf(runOut(rowsOf(log), present))).toBe(after)
})

test('driving runs out after midnight, on its own log day and where the truck is now', () => {
  const before = { row: row('drive 24:03-24:04', { city: 'Dallas' }), moveType: NO_MOVE } as const
  const log = runOut([row('drive 20-23:57', { city: 'Tulsa', reason: 'Night run' })], before)
  expect(textOf(log)).toBe('drive 20-24, drive 24-24:03')
  expect(log.map(({ city, reason }) => [city, reason])).toEqual([
    ['Tulsa', 'Night run'],
    ['Dallas', ''],
  ])
})

test('what a clock ran ahead goes, but for events of other kinds', () => {
  const log = rowsOf('on 0-11, yard 10-11, off 11-12, violation 9-11')
  expect(textOf(withoutFuture(log, at('10')))).toBe('on 0-10, violation 9-11')
})
