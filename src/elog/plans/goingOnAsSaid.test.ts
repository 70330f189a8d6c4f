import { expect, test } from 'vitest'
import { isAssumed } from '../rows/claim.ts'
import { row, rowsOf, textOf } from '../testing/testLog.ts'
import { goingOnAsSaid } from './goingOnAsSaid.ts'

test.each([
  { said: 'off 17-20', day: 'on 6-17, off? 17-20, off? 20-24, off? 24-30', filled: 'off 17-20' },
  { said: 'sleep 17-20', day: 'on 6-20, off? 20-24', filled: '' },
  { said: 'off 17-20', day: 'on 6-20, on? 20-24', filled: 'on 20-24' },
  { said: 'off 17-19', day: 'on 6-17, off? 17-24', filled: 'off 17-24' },
  { said: 'off 17-20', day: 'on 6-19, off? 19-24, off? 24-27', filled: 'off 19-24, off 24-27' },
  { said: 'off 17-20', day: 'on 6-19, off? 19-24, off? 24-30', filled: '' },
  { said: 'off 17-20', day: 'on 6-20, off? 20-22, on 22-23, off? 23-24', filled: 'off 23-24' },
  { said: 'off 17-20', day: 'on 6-20, off? 20-24, cert 0-0', filled: 'off 20-24' },
])('who says "$said" in "$day" leaves "$filled" to what a phone has filled', ({ said, day, filled }) => {
  const rows = goingOnAsSaid(rowsOf(day), row(said))
  expect(textOf(rows.filter((one) => one.status < 4 && isAssumed(one)))).toBe(filled)
})
