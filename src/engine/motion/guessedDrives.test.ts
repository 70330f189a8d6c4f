import { expect, test } from 'vitest'
import { rowsOf, textOf } from '../../elog/testing/testLog.ts'
import { withoutGuesses } from './guessedDrives.ts'

const STAND = { truck: 41, miles: 256_400 }
const dayOf = (log: string, odometer = 256_400) =>
  rowsOf(log).map((row) => ({ ...row, odometer, assetid: STAND.truck }))

test.each([
  {
    so: 'a ride at work is work',
    told: 'drive 7-7:16, on 7:16-8, drive*@8 8-8:20, on 8:20-9',
    is: 'drive 7-7:16, on 7:16-9',
  },
  {
    so: 'so is one that began in the last minute of his own drive',
    told: 'drive 7-7:16, drive*@7:16 7:16-7:30, off 7:30-9',
    is: 'drive 7-7:16, on 7:16-7:30, off 7:30-9',
  },
  {
    so: 'a rest that the phone had assumed goes on',
    told: 'drive 7-7:16, off 7:16-8, drive*@8 8-8:20',
    is: 'drive 7-7:16, off 7:16-8:20',
  },
  {
    so: 'what he drove before the engine recorded a drive stays',
    told: 'drive*@6 6-7, drive 7-8, on 8-9',
    is: 'drive* 6-7, drive 7-8, on 8-9',
  },
  {
    so: 'what the engine has recorded stays',
    told: 'on 7:10-8, drive 8-8:20',
    is: 'on 7:10-8, drive 8-8:20',
  },
  {
    so: 'what he has entered later stays',
    told: 'on 7:10-8, drive*@11 8-8:20, on 8:20-12',
    is: 'on 7:10-8, drive* 8-8:20, on 8:20-12',
  },
])('the truck has stood: $so', ({ told, is }) => {
  expect(textOf(withoutGuesses(dayOf(told), STAND))).toBe(is)
})

test.each([
  { guess: '7:16-7:31', miles: 256_401, is: 'drive 7-7:16, on 7:16-7:31, drive 7:31-7:35' },
  { guess: '7:16-7:30', miles: 256_401, is: 'drive 7-7:16, drive* 7:16-7:30, drive 7:31-7:35' },
  { guess: '7:16-7:31', miles: 256_402, is: 'drive 7-7:16, drive* 7:16-7:31, drive 7:31-7:35' },
])('on the road again with $miles miles, after a guess of $guess', ({ guess, miles, is }) => {
  const rows = dayOf(`drive 7-7:16, drive*@7:16 ${guess}, drive 7:31-7:35`)
  expect(textOf(withoutGuesses(rows, { ...STAND, miles }, rows[2].starttime))).toBe(is)
})

test.each([
  { truck: 'has driven with a dead device, and the phone has counted too much', miles: 256_443 },
  { truck: 'has another dashboard now', miles: 116_945 },
])('the drives stay where the truck $truck', ({ miles }) => {
  const [first, second] = dayOf('drive*@8 8-9, drive*@10 10-10:20')
  const told = [first, { ...second, odometer: 256_445 }]
  expect(withoutGuesses(told, { ...STAND, miles })).toBe(told)
})

test('its odometer goes back to where it stood, and that of another truck stays', () => {
  const [ride, after, other] = dayOf('drive*@8 8-8:20, on 8:20-9, off 9-10', 256_415)
  const rows = withoutGuesses([ride, after, { ...other, assetid: 42 }], STAND)
  expect(rows.map(({ odometer }) => odometer)).toEqual([256_400, 256_415])
})
