import { expect, test } from 'vitest'
import { buildOf } from '../core/build.ts'
import { dayDelta } from '../core/time/clock.ts'
import { byStart, isViolationRow } from '../elog/rows/dayRows.ts'
import { judged, judgedRows, MONDAY, rowsOf, type Story } from './testing/story.ts'

const LONG_DAY = 'off 30, on 3, drive 8:30, off 1, drive 3, off 12'
const LONG_WEEK = `off 24, ${'on 2, drive 5, off 1, drive 5, off 11, '.repeat(5)}drive 1, off 33`
const TWELVE = 'on 2, drive 5, off 1, drive 5'
const BROKEN_WEEK = `off 24, ${TWELVE}, off 33, ${`${TWELVE}, off 11, `.repeat(4)}off 4, drive 1, off 33`
const [BREAK, DRIVING] = ['30 Minute Break', '11 Hour Driving']
const SIXTY = { cycle: { us: 1, canadian: 3 } }
const BY_DAY = { shortHaul16: true, build: buildOf({ waste: 1 }) }

type Change = { what: string; was: Story; is: Partial<Story>; heldFrom?: number; keeps: string[] }

const CHANGES: Change[] = [
  {
    what: 'the day off in its cycle is corrected to 34 hours',
    was: { log: BROKEN_WEEK, rules: SIXTY },
    is: { log: BROKEN_WEEK.replace('off 33, on 2', 'off 34, on 1') },
    keeps: [],
  },
  {
    what: 'a new phone holds a part of its cycle',
    was: { log: LONG_WEEK, rules: SIXTY },
    is: {},
    heldFrom: 3,
    keeps: ['60 Hour Week'],
  },
  {
    what: 'that phone learns that he did not drive',
    was: { log: LONG_WEEK, rules: SIXTY },
    is: { log: LONG_WEEK.replace('drive 1,', 'on 1,') },
    heldFrom: 3,
    keeps: [],
  },
  {
    what: 'an earlier day of its cycle is corrected',
    was: { log: LONG_WEEK, rules: SIXTY },
    is: { log: LONG_WEEK.replace('on 2', 'off 2') },
    keeps: [],
  },
  {
    what: 'its morning is corrected',
    was: { log: LONG_DAY },
    is: { log: LONG_DAY.replace('on 3', 'off 3') },
    keeps: [BREAK, DRIVING],
  },
  {
    what: 'he claims the 16 hours for that day',
    was: { log: 'off 30, on 9, drive 6, off 13', rules: BY_DAY },
    is: { claims: { long16: 'S' } },
    keeps: [],
  },
  {
    what: 'the rest before a bus drive is corrected to 8 hours',
    was: { log: 'off 24, drive 5, on 1, off 7, drive 6, off 15', rules: { passengerCarrying: true } },
    is: { log: 'off 24, drive 5, off 8, drive 6, off 15' },
    keeps: [],
  },
]

test.each(CHANGES)('yesterday keeps $keeps with the notes when $what', ({ was, is, heldFrom = 0, keeps }) => {
  const noted = judged({ ...was, ago: 1 })
    .rows.filter(isViolationRow)
    .map((row, index) => ({ ...row, rowid: 5000 + index, reason: 'Snow' }))
  expect(noted).not.toEqual([])

  const story = { ...was, ...is, ago: 1 }
  const held = rowsOf(story).filter(({ logdate }) => logdate >= dayDelta(MONDAY, heldFrom))
  const kept = judgedRows([...held, ...noted].sort(byStart), story).rows.filter(isViolationRow)
  expect(kept.map(({ violation, reason }) => [violation!.split(' Violation')[0], reason]).sort()).toEqual(
    keeps.map((rule) => [rule, 'Snow']).sort(),
  )
})
