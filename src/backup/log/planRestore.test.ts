/*
 * Checks how `planRestore` joins the rows of a file with the rows of the stored log. Both are
 * written as short texts such as `off 0-6, drive 6-9`. The helper `after` parses them, asks for
 * the plan, carries out its inserts, updates and deletes on a list in memory, and gives the result
 * back as text. The test on recorded driving looks at the plan itself instead.
 */
import { expect, test } from 'vitest'
import { HEARD, isWaiting } from '../../elog/rows/heard.ts'
import { at, rowsOf, textOf } from '../../elog/testing/testLog.ts'
import { CERTIFIED, DRIVING } from '../../records/log/elogRow.ts'
import { planRestore, type Restored } from './planRestore.ts'

/** All of the log has been sent. */
const after = (log: string, file: string, restored: Restored, now = '24') => {
  const rows = rowsOf(log).map((row) => ({ ...row, uploaded: HEARD }))
  const told = rowsOf(file).map(({ rowid, ...row }) => row)
  const { inserts, updates, deletes } = planRestore(rows, told, restored, at(now))
  // The stored rows start as `HEARD`, so an update that merely kept its old mark would fail here.
  // What a restore changes has to be sent again.
  expect([...inserts, ...updates].every(isWaiting)).toBe(true)
  // An updated row leaves in its old form and comes back in its new one. Without this it would
  // stand in the text twice.
  const gone = new Set([...updates, ...deletes].map(({ rowid }) => rowid))
  return textOf([...rows.filter(({ rowid }) => !gone.has(rowid)), ...updates, ...inserts])
}

test.each([
  { when: 'the log was lost', log: '', file: 'off 0-6, drive 6-9, off 9-24' },
  {
    when: 'the log differs',
    log: 'off 0-7, inspection 7-7, on 7-9, off 9-24',
    file: 'off 0-6, drive 6-9, off 9-24',
    gives: 'off 0-6, drive 6-9, inspection 7-7, off 9-24',
  },
  {
    when: 'the day went on after the backup',
    log: 'off 0-6, drive 6-9, on 9-10, fuel 9:30-9:30',
    file: 'sleep 0-6, drive 6-8',
    gives: 'sleep 0-6, drive 6-9, on 9-10, fuel 9:30-9:30',
  },
  {
    when: 'the backup lacks driving; the day is not the certified one then',
    log: 'off 0-6, drive 6-8, off 8-24',
    file: 'cert 0-0, off 0-7, drive 7-8, off 8-24',
    gives: 'off 0-6, drive 6-8, off 8-24',
  },
  {
    when: 'the file was written by a database that had lost the morning',
    log: 'cert 0-0, off 0-6, on 6-10, inspection 6-6, off 10-24',
    file: 'on 9-11',
    gives: 'off 0-6, on 6-11, inspection 6-6, off 11-24',
  },
  {
    when: 'driving was longer by the driver’s account',
    log: 'off 0-6, drive 6-9, off 9-24',
    file: 'off 0-6, drive* 6-10, off 10-24',
    gives: 'off 0-6, drive 6-9, drive* 9-10, off 10-24',
  },
  { when: 'the file tells nothing of the day', log: 'off 0-24', file: '', gives: 'off 0-24' },
])('the whole day is as in the file, when $when', ({ log, file, gives = file }) => {
  // Where a case has no `gives`, the result must equal the file's own text.
  expect(after(log, file, 'whole days')).toBe(gives)
})

test('a certified day stays certified only as it is', () => {
  const signed = 'off 0-6, cert 0-0, on 6-10, off 10-24'
  expect(after(signed, signed, 'whole days')).toBe(signed)
  // The file's certification is dropped before the rows are joined. The three duties become one,
  // so the stored certification goes too.
  expect(after(signed, 'cert 0-0, off 0-24', 'whole days')).toBe('off 0-24')
})

test('recorded driving stays as the phone has it, whatever the file tells of it', () => {
  const own = rowsOf('off 0-6, drive 6-9, off 9-24').map((row) => ({ ...row, city: 'Joplin', odometer: 500 }))
  const file = own.map(({ rowid, ...row }) => ({ ...row, city: 'Tulsa', odometer: 7 }))
  const signature = rowsOf('cert 0-0').map(({ rowid, ...row }) => row)
  const { inserts, updates, deletes } = planRestore(own, [...signature, ...file], 'whole days', at('24'))
  const changed = [...inserts, ...updates, ...deletes]
  // City and odometer differ on the driving row and the file brings a signature, yet neither may
  // show up in any of the three lists.
  expect(changed.filter(({ status }) => status === DRIVING || status === CERTIFIED)).toEqual([])
})

test('nothing comes back that a clock had run ahead to', () => {
  // At 8:59 the work that ends at 9 stays whole, while the driving from 9 and the fuel stop at 11
  // are dropped.
  expect(after('', 'off 0-6, on 6-9, drive 9-12, fuel 11-11', 'whole days', '8:59')).toBe('off 0-6, on 6-9')
})

test.each([
  {
    so: 'recorded driving stays, inspections too, and the office’s aren’t taken',
    log: 'off 0-6, inspection 6-6, drive 6-9, yard 7-8, off 9-24',
    office: 'off 0-6, inspection 5-5, on^ 6-7, drive^ 7-9, off 9-24, violation 5-6',
    gives: 'off 0-6, drive 6-7, inspection 6-6, drive^ 7-9, off 9-24',
  },
  {
    so: 'the office may make a yard move of it',
    log: 'off 0-6, drive 6-9, off 9-24',
    office: 'off 0-6, on^ 6-9, yard 6-7, off 9-24',
    gives: 'off 0-6, on^ 6-7, yard 6-7, drive 7-9, off 9-24',
  },
  {
    so: 'the office’s copy of the day may be older',
    log: 'off 0-6, on 6-8, drive 8-9, off 9-24',
    office: 'sleep^ 0-6, on 6-9, off 9-24',
    gives: 'sleep^ 0-6, on 6-8, drive 8-9, off 9-24',
  },
])('he accepts what the office proposes: $so', ({ log, office, gives }) => {
  // In the yard case the move takes 6-7 out of the recorded driving 6-9. Only 7-9 is then
  // protected, so the proposed `on^ 6-9` shrinks to 6-7.
  expect(after(log, office, 'duty statuses')).toBe(gives)
})
