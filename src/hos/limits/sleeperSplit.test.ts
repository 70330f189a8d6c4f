import { expect, test } from 'vitest'
import { buildOf } from '../../core/build.ts'
import { HOUR } from '../../core/text/units.ts'
import { type Case, expectCase, judged } from '../testing/story.ts'

const twoSplits = (work: string, lastRest: string) =>
  `off 24, drive 3, off 3, on 1, drive 3, sleep 7, on 1, drive 4, off 2, ${work}, ${lastRest}`

/** The second rest makes the split whole: until then, its day shows what would be wrong without it. */
const SPLITS: Case[] = [
  {
    driver: 'has taken 3 of 10 hours, and drives after the 14th',
    log: 'off 30, on 2, drive 5, off 3, drive 5:30',
    finds: ['14 Hour Shift Violation at 8:00 PM - US'],
  },
  {
    driver: 'has added 7 hours in the sleeper berth',
    log: 'off 30, on 2, drive 5, off 3, drive 5:30, sleep 7',
    left: '5:30 8:30 57:30',
  },
  {
    driver: 'did so yesterday',
    log: 'off 30, on 2, drive 5, off 3, drive 5:30, sleep 7',
    ago: 1,
  },
  {
    driver: 'splits 8 and 2',
    log: 'off 30, drive 6, sleep 8, drive 5, off 2, drive 5',
    left: '1:00 4:00 54:00',
  },
  {
    driver: 'splits 7 and 3, and drives until the 14 hours without the rest are over',
    log: 'off 20, drive 3, on 1, sleep 7, drive 5, off 3, on 6, drive 1:30',
    left: '1:30 1:30 53:30',
  },
  {
    driver: 'splits 7 and 3, and drives longer',
    log: 'off 20, drive 3, on 1, sleep 7, drive 5, off 3, on 9, drive 1:30',
    finds: ['14 Hour Shift Violation at 00:00 AM - US'],
  },
  {
    driver: 'drove too much before and after the first rest',
    log: 'off 24, drive 6, off 3, drive 6, sleep 7',
    finds: ['14 Hour Shift Violation at 2:00 PM - US', '11 Hour Driving Violation at 2:00 PM - US'],
  },
  {
    driver: 'drives too much after a good split',
    log: 'off 24, drive 4, sleep 7, drive 6, off 3, drive 6',
    finds: ['11 Hour Driving Violation at 01:00 AM - US'],
  },
  {
    driver: 'had done nothing wrong before',
    log: 'off 24, drive 4, sleep 7, drive 6, off 3, drive 6',
    ago: 1,
  },
  {
    driver: 'pauses for 2 hours between the parts',
    log: 'off 30, drive 3, off 3, drive 3, off 2, on 3, drive 3, sleep 7',
    ago: 1,
  },
  {
    driver: 'splits 7 and 2, which is too little',
    log: 'off 24, drive 5, off 2, on 6, drive 2, sleep 7, on 1',
    finds: ['14 Hour Shift Violation at 2:00 PM - US'],
  },
  {
    driver: 'split 7 and 3 before the rules of 2020',
    log: 'off 24, drive 5, off 3, on 5, drive 2, sleep 7',
    rules: { newRulesFrom: Number.MAX_SAFE_INTEGER },
    finds: ['14 Hour Shift Violation at 2:00 PM - US'],
  },
  {
    driver: 'sleeps for 7 hours, rests for 3, and goes on',
    log: 'off 14, drive 3, sleep 7, drive 5, off 3, drive 1',
    left: '5:00 8:00 61:00',
  },
  {
    driver: 'worked too long before and after the first rest, and drove then',
    log: 'off 24, on 5, drive 5, off 3, on 3, drive 4, sleep 7',
    ago: 1,
    finds: ['14 Hour Shift Violation at 5:00 PM - US'],
  },
  {
    driver: 'begins anew behind a split in which he drove too late',
    log: 'off 24, on 5, drive 5, off 3, on 3, drive 4, sleep 7, drive 1',
    left: '6:00 6:00 52:00',
  },
  {
    driver: 'has slept for 7 hours in the middle of his 14',
    log: 'off 24, on 9, drive 3, sleep 7, drive 1',
    left: '1:00 1:00 57:00',
  },
  {
    driver: 'drives on beyond them',
    log: 'off 24, on 9, drive 3, sleep 7, drive 2:01',
    finds: ['14 Hour Shift Violation at 9:00 PM - US'],
  },
  {
    driver: 'needs the first sleep left out, not the 2 hours behind it',
    log: 'off 24, drive 3, sleep 7, on 5, drive 2, off 2, on 1, sleep 8',
    ago: 1,
  },
  {
    driver: 'split 8 and 2 before the rules of 2020, when the 2 counted',
    log: 'off 24, drive 1, sleep 8, drive 5, off 2, drive 1',
    rules: { newRulesFrom: Number.MAX_SAFE_INTEGER },
    left: '5:00 6:00 63:00',
  },
  {
    driver: 'has only ever split the rest since last week',
    log: `off 10, ${'drive 5, on 1, sleep 7, drive 5, off 3, '.repeat(5)}drive 1`,
    left: '5:00 8:00 14:00',
  },
  {
    driver: 'splits 3 and 7, then 2 and 8',
    log: twoSplits('on 1, drive 3', 'sleep 8'),
    left: '8:00 10:00 54:00',
  },
  {
    driver: 'drives a minute too late between two splits',
    log: twoSplits('on 2:01, drive 3', 'sleep 8'),
    finds: ['14 Hour Shift Violation at 05:00 AM - US'],
  },
  {
    driver: 'gives the 2 hours behind a split no counterpart',
    log: twoSplits('on 1, drive 3', 'off 8'),
    finds: ['14 Hour Shift Violation at 03:00 AM - US'],
  },
  {
    driver: 'sleeps twice for 5 hours, in the oil field',
    log: 'off 24, drive 4, on 1, sleep 5, drive 6, sleep 5, drive 4',
    rules: { build: buildOf({ ogm: 1 }) },
    ago: 1,
  },
  {
    driver: 'works for longer than 14 hours between the parts, without driving',
    log: 'drive 3, on 3, sleep 7:30, drive 1, on 8, off 11',
    ago: 1,
  },
  {
    driver: 'has slept for 7 of the 8 hours that his split wants, and sleeps on',
    log: 'off 24, on 1, drive 3, sleep 2, drive 1, on 3, drive 5, sleep 7',
    left: '0:00 0:00 57:00',
  },
  {
    driver: 'waits at an oil well for 3 hours, which are also a part of his split',
    log: 'off 30, on 4, wait 3, on 8, drive 4:30, sleep 7:30',
    rules: { build: buildOf({ ogm: 1 }) },
    ago: 1,
    finds: ['14 Hour Shift Violation at 11:00 PM - US'],
  },
  {
    driver: 'rests for 5 hours, when the sleep before has already got its 3',
    log: 'off 24, on 6, drive 2, sleep 7, on 4, drive 2, off 3, drive 2, off 5',
    left: '1:00 1:00 54:00',
  },
  {
    driver: 'has had no full rest for days',
    log: `off 24, ${'drive 2, off 6, '.repeat(9)}drive 2`,
    finds: ['14 Hour Shift Violation at 00:00 AM - US', '11 Hour Driving Violation at 00:00 AM - US'],
  },
]

test.each(SPLITS)('a driver $driver', expectCase)

test.each([
  { after: 'driving 5 hours', log: 'off 24, drive 3, sleep 7:30, drive 5', waits: [7.5, 3] },
  { after: 'driving 9 hours, too much', log: 'off 24, drive 3, sleep 7:30, drive 9', waits: [0, 0] },
  { after: '13 hours of work and half an hour', log: 'off 24, on 13, sleep 7, drive 0:30', waits: [7, 0.5] },
  { after: 'working until it is too late', log: 'off 24, drive 3, sleep 7:30, on 14:30', waits: [0, 0] },
  { after: 'the counterpart', log: 'off 24, drive 3, sleep 7:30, drive 5, off 3', waits: [0, 0] },
])('a long sleep waits for its counterpart, after $after', ({ log, waits }) => {
  const { waitingOnSplit, splitDrivingHoursRemaining } = judged({ log }).today!
  expect([waitingOnSplit / HOUR, splitDrivingHoursRemaining / HOUR]).toEqual(waits)
})
