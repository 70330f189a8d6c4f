import { expect, test } from 'vitest'
import { buildOf } from '../core/build.ts'
import { HOUR } from '../core/text/units.ts'
import { dayDelta } from '../core/time/clock.ts'
import { byStart, isViolationRow } from '../elog/rows/dayRows.ts'
import { newRow } from '../elog/rows/newRow.ts'
import { US_VIOLATION } from '../records/log/elogRow.ts'
import { judged, judgedRows, MONDAY, rowsOf, type Story } from './testing/story.ts'

const LONG_DAY = 'off 30, on 3, drive 8:30, off 1, drive 3, off 12'
const LONG_WEEK = `off 24, ${'on 2, drive 5, off 1, drive 5, off 11, '.repeat(5)}drive 1, off 33`
const TWELVE = 'on 2, drive 5, off 1, drive 5'
const BROKEN_WEEK = `off 24, ${TWELVE}, off 33, ${`${TWELVE}, off 11, `.repeat(4)}off 4, drive 1, off 33`
const [BREAK, SHIFT, DRIVING] = ['30 Minute Break', '14 Hour Shift', '11 Hour Driving']
const SIXTY = { cycle: { us: 1, canadian: 3 } }
const BY_DAY = { shortHaul16: true, build: buildOf({ waste: 1 }) }

/** As the logs of drivers hold them: a rule that is worded anew must still understand these. */
const STORED = [
  { text: '11 Hour Driving Violation at 9:00 PM - US', hour: 21, log: LONG_DAY },
  { text: '14 Hour Shift Violation at 8:00 PM - US', hour: 20, log: LONG_DAY },
  { text: '30 Minute Break Violation at 5:00 PM - US', hour: 17, log: LONG_DAY },
  { text: '60 Hour Week Violation at 00:00 AM, 61.00 hrs - US', hour: 0, log: LONG_WEEK },
  { text: '14 Hour On Duty Violation at 8:00 PM - CA', hour: 20, log: 'off 30, on 12, drive 3, off 12' },
]

const judgedWith = (text: string, hour: number, story: Story): string[] => {
  const rows = rowsOf(story)
  const starttime = rows.at(-1)!.logdate - 24 * HOUR + hour * HOUR
  const status = US_VIOLATION + Number(text.endsWith('CA'))
  const stored = newRow({ status, starttime, endtime: starttime + HOUR, violation: text })
  const { violations } = judgedRows([...rows, { ...stored, rowid: 5000 }].sort(byStart), story)
  return violations.map(({ desc }) => desc)
}

test.each(STORED)('yesterday keeps "$text" under other rules', ({ text, hour, log }) => {
  const isCanadianRuleSet = text.endsWith('CA')
  const rules = { isCanadianRuleSet, cycle: { us: 4, canadian: 8 } }
  const story: Story = { log, ago: 1, in: isCanadianRuleSet ? 'CA' : 'US', rules }
  expect(judgedWith(text, hour, story)).toContain(text)
})

type Change = { what: string; was: Story; is: Partial<Story>; heldFrom?: number; keeps: string[] }

const CHANGES: Change[] = [
  ...['shortHaul16', 'shortHaul100', 'agriculture150', 'scra'].map((exception) => ({
    what: `${exception} is switched on`,
    was: { log: LONG_DAY },
    is: { rules: { [exception]: true } },
    keeps: [BREAK, SHIFT, DRIVING],
  })),
  {
    what: 'he goes over to the rules of California',
    was: { log: LONG_DAY },
    is: { rules: { cycle: { us: 4, canadian: 3 } } },
    keeps: [BREAK, SHIFT, DRIVING],
  },
  {
    what: 'he begins to carry passengers',
    was: { log: 'off 30, drive 9, off 19' },
    is: { rules: { passengerCarrying: true } },
    keeps: [BREAK],
  },
  {
    what: 'he goes over to the rules of Alberta',
    was: { log: 'off 30, on 9, drive 5:30, off 13', in: 'CA', rules: { isCanadianRuleSet: true } },
    is: { rules: { isCanadianRuleSet: true, cycle: { us: 2, canadian: 8 } } },
    keeps: ['14 Hour On Duty', '14 Hour On Duty Day', 'Less than 10 Hours Off Duty Day'],
  },
  {
    what: 'he takes a longer cycle',
    was: { log: LONG_WEEK, rules: SIXTY },
    is: { rules: {} },
    keeps: ['60 Hour Week'],
  },
  {
    what: 'he takes the restart of 24 hours',
    was: { log: BROKEN_WEEK, rules: SIXTY },
    is: { rules: { ...SIXTY, restart: { us: 1, canadian: 3 } } },
    keeps: ['60 Hour Week'],
  },
  {
    what: 'the day off in its cycle is corrected to 34 hours',
    was: { log: BROKEN_WEEK, rules: SIXTY },
    is: { log: BROKEN_WEEK.replace('off 33, on 2', 'off 34, on 1') },
    keeps: [],
  },
  {
    what: 'he goes over to the 7 days of Texas',
    was: { log: `off 24, ${'on 2, drive 7, off 15, '.repeat(8)}off 4` },
    is: { rules: { cycle: { us: 7, canadian: 3 } } },
    keeps: ['70 Hour Week'],
  },
  {
    what: 'he goes over to the shorter rest of Texas',
    was: { log: 'off 24, drive 7, off 9, drive 5, off 7' },
    is: { rules: { cycle: { us: 7, canadian: 3 } } },
    keeps: [SHIFT, DRIVING],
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
    what: 'an exception is switched on and its morning is corrected',
    was: { log: LONG_DAY },
    is: { log: LONG_DAY.replace('on 3', 'off 3'), rules: { shortHaul16: true } },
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
