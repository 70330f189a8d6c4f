/*
 * Gives planMerge the phone's and the server's rows, both written as short texts, and compares the
 * phone's rows plus the planned inserts with the expected text.
 */
import { expect, test } from 'vitest'
import { rowsOf, textOf } from '../../elog/testing/testLog.ts'
import { planMerge } from './logMerge.ts'

test.each([
  { phone: '', server: 'off 0-6, on 6-9, cert 0-0', merged: 'off 0-6, cert 0-0, on 6-9' },
  { phone: 'off 0-6, on 6-9', server: 'off 0-6, on 6-9', merged: 'off 0-6, on 6-9' },
  { phone: 'off 0-6', server: 'off 0-6, inspection 7-7, on 6-9', merged: 'off 0-6, on 6-9, inspection 7-7' },
  {
    phone: 'on 7-8',
    server: 'off 0-6, drive 6-9',
    merged: 'off 0-6, drive 6-7, on 7-8, drive 8-9',
    differs: true,
  },
  { phone: 'on 0-24', server: 'on 0-8, yard 0-8, cert 0-0', merged: 'on 0-24', differs: true },
  { phone: 'off 0-24, cert 0-0', server: 'drive 6-9, fuel 7-7', merged: 'off 0-24, cert 0-0' },
])('$phone on the phone and $server on the server make $merged', ({ phone, server, merged, differs }) => {
  const rows = rowsOf(phone).map((row) => ({ ...row, uploaded: 1 }))
  const { inserts, updates } = planMerge(rows, rowsOf(server))
  expect(textOf([...rows, ...inserts])).toBe(merged)
  // In the cases marked `differs` the merged day isn't what the server holds, so the phone's rows
  // go back to 0. In the others no row is updated.
  expect(updates.map(({ uploaded }) => uploaded)).toEqual(differs ? rows.map(() => 0) : [])
})
