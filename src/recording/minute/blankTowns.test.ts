import { expect, test } from 'vitest'
import { rowsOf } from '../../elog/testing/testLog.ts'
import { planTowns } from './blankTowns.ts'

test('a duty without a town takes that of the last one before it', () => {
  const towns = ['', 'Tulsa', '', 'Joplin', null]
  const rows = rowsOf('off 0-6, on 6-7, drive 7-9, on 9-10, off 10-24').map((row, index) => ({
    ...row,
    city: towns[index],
    state: towns[index] && 'OK',
  }))
  const { updates } = planTowns(rows)
  expect(updates.map(({ rowid, city, state }) => [rowid, city, state])).toEqual([
    [3, 'Tulsa', 'OK'],
    [5, 'Joplin', 'OK'],
  ])
})
