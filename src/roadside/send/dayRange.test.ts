/*
 * Checks how a newly picked first or last day changes the range of days to send. Each case starts
 * from the officer's usual range on 10 November, which begins on 3 November, and compares both
 * ends as dates.
 */
import { beforeEach, expect, test } from 'vitest'
import { instantOf, setHomeTimeZone } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { officersDays } from '../../eldfile/officersDays.ts'
import { withPicked } from './dayRange.ts'

// Pacific, whatever the phone's own zone is.
beforeEach(() => setHomeTimeZone(-8, false))

const date = (month: number, day: number) => ({ year: 2026, month, day })

// 1 April is more than six months back and is raised to 10 May, while 24 December is lowered to
// today. Picking 30 October as the last day pulls the first day along.
test.each([
  { end: 'firstDay', picked: date(11, 5), range: ['11/05/2026', '11/10/2026'] },
  { end: 'firstDay', picked: date(4, 1), range: ['05/10/2026', '11/10/2026'] },
  { end: 'firstDay', picked: date(12, 24), range: ['11/10/2026', '11/10/2026'] },
  { end: 'lastDay', picked: date(10, 30), range: ['10/30/2026', '10/30/2026'] },
  { end: 'lastDay', picked: date(11, 6), range: ['11/03/2026', '11/06/2026'] },
] as const)('on 10 Nov the $end becomes $picked.month/$picked.day', ({ end, picked, range }) => {
  const today = instantOf(date(11, 10))
  const { firstDay, lastDay } = withPicked(officersDays(today), end, picked, today)
  expect([firstDay, lastDay].map((day) => formatDate(day, 'MM/DD/YYYY'))).toEqual(range)
})
