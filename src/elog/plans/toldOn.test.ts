import { expect, test } from 'vitest'
import { dayDelta } from '../../core/time/clock.ts'
import { said } from '../rows/claim.ts'
import { at, DAY, rowsOf, textOf } from '../testing/testLog.ts'
import { toldOn } from './toldOn.ts'

// A star: the row with which he took the other phone.
test.each([
  { did: 'rests', copy: 'on 7-14, off* 14-14:50', phone: 'off 0-7, on 7-15', told: 'on 7-14, off* 14-15' },
  { did: 'works', copy: 'on 7-8, on* 8-9', phone: 'off 0-7, on 7-9:30', told: 'on 7-8, on* 8-9:30' },
  {
    did: 'drives',
    copy: 'sleep 0-8, drive 8-9',
    phone: 'off 0-1, sleep 1-10',
    told: 'sleep 0-8, drive 8-9, on 9-10',
  },
  { did: 'is lost', copy: 'on 7-8, on* 8-9', phone: 'off 0-7, on 7-13', told: 'on 7-8, on* 8-9, off 9-13' },
  {
    did: 'is lost',
    copy: 'sleep 0-8, on* 8-9',
    phone: 'off 0-1, sleep 1-13',
    told: 'sleep 0-8, on* 8-9, off 9-13',
  },
  {
    did: 'works, and goes off duty here,',
    copy: 'on 7-8, on* 8-9',
    phone: 'off 0-7, on 7-13, off 13-14',
    told: 'on 7-8, on* 8-13',
  },
  { did: 'has had no other phone', copy: 'on 7-8', phone: 'off 0-7, on 7-13', told: 'on 7-8' },
  {
    did: 'has gone on here since',
    copy: 'on 7-8, on* 8-9',
    phone: 'off 0-7, on 7-8:30, off 8:30-13',
    told: 'on 7-8, on* 8-9',
  },
  {
    did: 'has a new phone, and',
    copy: 'off 0-7, on 7-9',
    phone: 'on*@ 0-12, on 12-13',
    told: 'off 0-7, on 7-9',
  },
])('who $did elsewhere did so on, whatever his last phone tells: $told', ({ copy, phone, told }) => {
  expect(textOf(toldOn(rowsOf(copy), rowsOf(phone)))).toBe(told)
})

test('a rest that he began elsewhere goes on over midnight', () => {
  const next = dayDelta(DAY, 1)
  const told = toldOn(rowsOf('on 7-20, off* 20-21'), [
    ...rowsOf('off 0-7, on 7-24'),
    ...rowsOf('on 0-6', next).map((row) => said(row, at('7'))),
  ])
  expect(textOf(told.filter(({ logdate }) => logdate === DAY))).toBe('on 7-20, off* 20-24')
  expect(
    textOf(
      told.filter(({ logdate }) => logdate === next),
      next,
    ),
  ).toBe('off* 0-6')
})

test('a rest that he began elsewhere at midnight goes on', () => {
  const before = dayDelta(DAY, -1)
  const wentOn = rowsOf('on 0-12').map((row) => said(row, at('17', before)))
  const told = toldOn(rowsOf('sleep 0-3'), [...rowsOf('on 17-24', before), ...wentOn])
  expect(textOf(told)).toBe('sleep 0-12')
})

test('what the carrier has heard before and after midnight went on between', () => {
  const next = dayDelta(DAY, 1)
  const told = toldOn([...rowsOf('on 7-22'), ...rowsOf('on 0-5', next)], rowsOf('off 0-6, sleep 6-24'))
  expect(textOf(told.filter(({ logdate }) => logdate === DAY))).toBe('on 7-24')
})

test('who has gone back to his first phone since has said there what he did, also after midnight', () => {
  const next = dayDelta(DAY, 1)
  const copy = [...rowsOf('off 0-6, on* 6-24'), ...rowsOf('on* 0-1', next)]
  const phone = [...rowsOf('off 0-5, on 5-12, sleep 12-24'), ...rowsOf('sleep 0-4, off 4-13', next)]
  expect(toldOn(copy, phone)).toEqual(copy)
})
