import { expect, test } from 'vitest'
import { specialMoveMatchUp } from './specialMoves.ts'
import { rowsOf, textOf } from './testing/testLog.ts'

test.each([
  {
    what: 'inside a duty takes its bounds',
    day: 'on 10-11, yard 10:02-10:03',
    after: 'on 10-11, yard 10-11',
  },
  {
    what: 'beside another is the same',
    day: 'on 10-11, yard 10:02-10:03, yard 10:10-10:12',
    after: 'on 10-11, yard 10-11',
  },
  {
    what: 'over two duties covers each',
    day: 'on 9-10, on* 10-11, yard 9-11',
    after: 'on 9-10, yard 9-10, on* 10-11, yard 10-11',
  },
  {
    what: 'that covers the next duty still belongs to the one in which it begins',
    day: 'on 9-10, on* 10-11, yard 9:30-11',
    after: 'on 9-10, yard 9-10, on* 10-11, yard 10-11',
  },
  {
    what: 'in a hole stays',
    day: 'off 9-10, pc 10:30-11, off 12-13',
    after: 'off 9-10, pc 10:30-11, off 12-13',
  },
  {
    what: 'over another duty leaves that one out',
    day: 'off 9-10, drive 10-11, off 11-12, pc 9-12',
    after: 'off 9-10, pc 9-10, drive 10-11, off 11-12, pc 11-12',
  },
])('a special move $what', ({ day, after }) => {
  expect(textOf(specialMoveMatchUp(rowsOf(day)))).toBe(after)
})
