/*
 * Checks `planRejoin` by carrying out its plan in memory. Short texts of a day, as hours per duty,
 * become the phone's rows and the server's copy, and the plan's inserts, updates and deletes are
 * applied to the phone's rows. The first table compares the whole resulting day as text; the
 * second looks only at what becomes of a note that one side has.
 */
import { expect, test } from 'vitest'
import { rowsOf, textOf } from '../../elog/testing/testLog.ts'
import { ON_DUTY } from '../../records/log/elogRow.ts'
import { planRejoin } from './rejoin.ts'

// A star: entered by the driver.
test.each([
  { phone: 'off 0-6, on 6-7', sent: 2, server: 'off 0-8, drive 8-9', joined: 'off 0-8, drive 8-9' },
  {
    phone: 'off 0-13',
    server: 'off 0-8, drive 8-9, fuel 9-9',
    joined: 'off 0-8, drive 8-9, off 9-13, fuel 9-9',
  },
  { phone: 'off 0-6, on 6-24', server: 'off 0-24, cert 0-0', joined: 'off 0-24, cert 0-0' },
  { phone: 'off 0-24, cert 0-0', server: 'off 0-8, on 8-9', joined: 'off 0-8, on 8-9, off 9-24' },
  { phone: 'off 0-6, on 6-24, cert 0-0', server: 'off 0-6, on 6-7', joined: 'off 0-6, cert 0-0, on 6-24' },
  {
    phone: 'off 0-6, drive 6-7',
    server: 'off 0-8, drive 8-9',
    joined: 'off 0-6, drive 6-7, off 7-8, drive 8-9',
  },
  {
    phone: 'off 0-6, drive 6-7, off 7-9',
    sent: 2,
    server: 'off 0-6, on^ 6-8',
    joined: 'off 0-6, on^ 6-8, off 8-9',
  },
  { phone: 'off 0-6, sleep* 6-9', server: 'off 0-8, drive 8-9', joined: 'off 0-6, sleep* 6-8, drive 8-9' },
  {
    phone: 'off 0-1, sleep* 1-5:17, sleep 5:17-24',
    server: 'off 0-1, sleep* 1-5:16, off 5:16-24, cert 0-0',
    joined: 'off 0-1, cert 0-0, sleep* 1-5:16, off 5:16-24',
  },
  { phone: 'off 0-6, on* 6-24', server: 'off 0-24, cert 0-0', joined: 'off 0-6, on* 6-24' },
  { phone: 'off 0-6, on 6-24, cert 0-0', server: 'off 0-6:01', joined: 'off 0-6, cert 0-0, on 6-24' },
  { phone: 'drive* 0-10', server: 'off 0-8, drive 8-9', joined: 'off 0-8, drive 8-9, drive* 9-10' },
  {
    phone: 'drive 0-6, off 6-24',
    server: 'drive 0-6, off 6-24, cert 0-0',
    joined: 'drive 0-6, cert 0-0, off 6-24',
  },
])('$phone on the phone and $server on the server make $joined', ({ phone, sent = 0, server, joined }) => {
  // Without `sent` all rows still wait for upload. With `sent: 2`, 'off 0-6, on 6-7' has nothing
  // waiting, and as the server's 'off 0-8' covers both duties, its copy replaces the day.
  const rows = rowsOf(phone).map((row, index) => ({ ...row, uploaded: index < sent ? 1 : 0 }))
  const { inserts, updates, deletes } = planRejoin(
    rows,
    rowsOf(server).map(({ rowid, ...row }) => row),
  )
  // An updated row is also among `rows` in its old form, so that one must drop out or the duty
  // would count twice.
  const isUntouched = ({ rowid }: { rowid: number }) =>
    ![...updates, ...deletes].some((row) => row.rowid === rowid)
  expect(textOf([...rows.filter(isUntouched), ...updates, ...inserts])).toBe(joined)
})

const NOTE = 'Waited at the dock'

// In the third case the phone's duty ends at 9 and the server's at 8. The note still carries over,
// because status and start are the same.
test.each([
  { phone: 'on* 6-9, off 9-24', server: 'on* 6-8, drive 8-9', from: 'server' },
  { phone: 'off 0-6, on* 6-24', server: 'off 0-6, on* 6-24', from: 'server' },
  { phone: 'on 6-9, off 9-24', server: 'on 6-8, drive 8-9', from: 'phone' },
])('of $phone and $server, a note that only the $from has stays', ({ phone, server, from }) => {
  const noted = (text: string, hasNote: boolean) =>
    rowsOf(text).map((row) => (hasNote && row.status === ON_DUTY ? { ...row, reason: NOTE } : row))
  const rows = noted(phone, from === 'phone')
  const copy = noted(server, from === 'server').map(({ rowid, ...row }) => row)

  const { inserts, updates } = planRejoin(rows, copy)
  const changed = [...updates, ...inserts].filter(({ status }) => status === ON_DUTY)
  // Exactly one on-duty row may change, even where both copies tell the same hours, and its text
  // must be the note alone, not doubled.
  expect(changed.map(({ reason }) => reason)).toEqual([NOTE])
})
