import { expect, test } from 'vitest'
import { HOUR } from '../../core/text/units.ts'
import { instantOf } from '../../core/time/clock.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import { DRIVING, OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import { worksOverMidnight } from './worksOverMidnight.ts'

const MIDNIGHT = instantOf({ year: 2026, month: 6, day: 10 })
const row = (status: number, hour: number) =>
  newRow({ status, starttime: MIDNIGHT + hour * HOUR, endtime: MIDNIGHT + hour * HOUR })

/** It is 7:00. */
test.each([
  { what: 'drives through the night', log: [row(DRIVING, -3), row(DRIVING, 0)], works: true },
  { what: 'takes a break', log: [row(DRIVING, -3), row(OFF_DUTY, 1), row(ON_DUTY, 2)], works: true },
  {
    what: 'takes one over midnight',
    log: [row(DRIVING, -3), row(OFF_DUTY, -1), row(OFF_DUTY, 0), row(ON_DUTY, 0.5)],
    works: true,
  },
  {
    what: 'rested until midnight',
    log: [row(DRIVING, -9), row(OFF_DUTY, -3), row(ON_DUTY, 0)],
    works: false,
  },
  { what: 'begins anew', log: [row(DRIVING, -3), row(OFF_DUTY, 1), row(ON_DUTY, 6)], works: false },
  { what: 'sleeps since 1:00', log: [row(DRIVING, -3), row(OFF_DUTY, 1)], works: false },
  {
    what: 'stays on duty all night',
    log: [row(DRIVING, -9), row(ON_DUTY, -3), row(ON_DUTY, 0)],
    works: false,
  },
  {
    what: 'waits at a dock',
    log: [row(DRIVING, -9), row(ON_DUTY, -3), row(ON_DUTY, 0), row(DRIVING, 4)],
    works: true,
  },
  { what: 'was at home at midnight', log: [row(OFF_DUTY, -3), row(ON_DUTY, 6)], works: false },
  { what: 'has no log yet', log: [], works: false },
])("who $what still works on yesterday's route: $works", ({ log, works }) => {
  expect(worksOverMidnight(log, MIDNIGHT, MIDNIGHT + 7 * HOUR)).toBe(works)
})
