import { expect, test } from 'vitest'
import { DAY, rowsOf, textOf } from '../../elog/testing/testLog.ts'
import { planRestore, type Restored } from './planRestore.ts'

const after = (log: string, file: string, restored: Restored) => {
  const rows = rowsOf(log)
  const { inserts, deletes } = planRestore(rows, rowsOf(file), restored)
  expect(inserts.every(({ uploaded, logdate }) => uploaded === 0 && logdate === DAY)).toBe(true)
  return textOf([...rows.filter((row) => !deletes.includes(row)), ...inserts])
}

test.each([
  { when: 'the log was lost', log: '', file: 'off 0-6, cert 0-0, drive 6-9, off 9-24' },
  {
    when: 'the log differs',
    log: 'off 0-7, inspection 7-7, on 7-9, off 9-24',
    file: 'off 0-6, drive 6-9, off 9-24',
  },
  {
    when: 'the day went on after the backup',
    log: 'off 0-6, drive 6-9, on 9-10, fuel 9:30-9:30',
    file: 'sleep 0-6, drive 6-8',
    gives: 'sleep 0-6, drive 6-8, drive 8-9, on 9-10, fuel 9:30-9:30',
  },
  {
    when: 'the backup lacks driving; the day is not the certified one then',
    log: 'off 0-6, drive 6-8, off 8-24',
    file: 'cert 0-0, off 0-7, drive 7-8, off 8-24',
    gives: 'off 0-6, drive 6-7, drive 7-8, off 8-24',
  },
  {
    when: 'the file was written by a database that had lost the morning',
    log: 'cert 0-0, off 0-6, on 6-10, inspection 6-6, off 10-24',
    file: 'on 9-11',
    gives: 'off 0-6, on 6-9, inspection 6-6, on 9-11, off 11-24',
  },
  {
    when: 'driving was longer by the driver’s account',
    log: 'off 0-6, drive 6-9, off 9-24',
    file: 'off 0-6, drive* 6-10, off 10-24',
    gives: 'off 0-6, drive 6-9, drive* 9-10, off 10-24',
  },
  { when: 'the file tells nothing of the day', log: 'off 0-24', file: '', gives: 'off 0-24' },
])('the whole day is as in the file, when $when', ({ log, file, gives = file }) => {
  expect(after(log, file, 'whole days')).toBe(gives)
})

test('the office may take driving back; inspections and certification stay, its own are not taken', () => {
  const log = 'cert 0-0, off 0-6, inspection 6-6, drive 6-9, yard 7-8, violation 8-9, off 9-24'
  const office = 'off 0-6, inspection 5-5, on 6-7, drive^ 7-9, off 9-24, violation 5-6'
  expect(after(log, office, 'duty statuses')).toBe(
    'off 0-6, cert 0-0, on 6-7, inspection 6-6, drive^ 7-9, off 9-24',
  )
})
