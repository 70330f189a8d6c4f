/*
 * Pins down what the gauges show, which of them comes next for the driver and how urgent it is.
 * All cases vary one base state: a driver at the wheel with a break due in 3 hours. Expected
 * values are in hours, and undefined stands for a time that can't be told, as opposed to 0 for one
 * that is used up.
 */
import { expect, test } from 'vitest'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { DRIVING, OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { hoursLeft } from '../../records/log/hoursLeft.ts'
import { comingNext, type GaugeName, type GaugeState, gauges, urgency } from './gauges.ts'

/**
 * A whole minute of the clock, so that rounding to minutes leaves the round distances as they are.
 */
const NOW = 1_700_000_040_000

const US = {
  ...hoursLeft.us,
  driveHoursRemaining: 5 * HOUR,
  shiftHoursRemaining: 7 * HOUR,
  cycleHoursRemaining: 30 * HOUR,
  endShiftReset: NOW + 4 * HOUR,
  endCycleReset: NOW + 28 * HOUR,
  maxDriveHours: 14 * HOUR,
  drivingLimit: 11 * HOUR,
}
/**
 * Each changed value differs from its US counterpart, so a result shows whose hours were read, for
 * the scales as well: 13 and 16 hours instead of 11 and 14.
 */
const CANADIAN = {
  ...US,
  driveHoursRemaining: 2 * HOUR,
  shiftRest: 8 * HOUR,
  maxDriveHours: 16 * HOUR,
  drivingLimit: 13 * HOUR,
}

/**
 * The second argument changes single hours and keeps the rest; a whole hours object in the first
 * would replace them all.
 */
const state = (given: Partial<GaugeState>, hours: Partial<typeof hoursLeft> = {}): GaugeState => ({
  hours: { ...hoursLeft, us: US, canadian: CANADIAN, ...hours },
  isCanadian: false,
  hasNewRules: true,
  untilBreak: 3 * HOUR,
  duty: DRIVING,
  cycle: 70 * HOUR,
  restart: 34,
  breakTaken: 0,
  now: NOW,
  ...given,
})

/**
 * Keeps undefined apart from 0, which a plain division would turn into NaN.
 */
const inHours = (time: number | undefined) => (time === undefined ? undefined : time / HOUR)

/**
 * Belongs in the second argument of state, as it is part of the hours and not of the duty.
 */
const BREAK = { takingBreak: true }

// The break gauge needs both the flag and a driver who isn't driving: with the flag alone,
// untilBreak stays. Twelve minutes of break leave 18, or 0.3 hours. One missing second still shows
// as a whole minute, so the rest never looks complete too early. Where the cycle or its restart is
// 0, the scale is 0 and the time left is undefined.
test.each([
  { while: 'driving', gauge: 'driving', given: state({}), is: [5, 11] },
  { while: 'driving in Canada', gauge: 'driving', given: state({ isCanadian: true }), is: [2, 13] },
  { while: 'driving in Canada', gauge: 'shift', given: state({ isCanadian: true }), is: [7, 16] },
  { while: 'no cycle counts', gauge: 'cycle', given: state({ cycle: 0 }), is: [undefined, 0] },
  { while: 'driving', gauge: 'untilBreak', given: state({}), is: [3, 8] },
  {
    while: 'driving, as the truck has ended the break',
    gauge: 'untilBreak',
    given: state({}, BREAK),
    is: [3, 8],
  },
  {
    while: 'taking a break',
    gauge: 'break',
    given: state({ duty: OFF_DUTY, breakTaken: 12 * MINUTE }, BREAK),
    is: [0.3, 0.5],
  },
  {
    while: 'the log is still behind after a night',
    gauge: 'break',
    given: state({ duty: OFF_DUTY }, { ...BREAK, us: hoursLeft.us }),
    is: [undefined, 0.5],
  },
  { while: 'working', gauge: 'shiftReset', given: state({ duty: ON_DUTY }), is: [10, 10] },
  {
    while: 'working in Canada',
    gauge: 'shiftReset',
    given: state({ duty: ON_DUTY, isCanadian: true }),
    is: [8, 8],
  },
  { while: 'resting', gauge: 'shiftReset', given: state({ duty: OFF_DUTY }), is: [4, 10] },
  { while: 'resting', gauge: 'cycleReset', given: state({ duty: OFF_DUTY }), is: [28, 34] },
  {
    while: 'a second is missing',
    gauge: 'shiftReset',
    given: state({ duty: OFF_DUTY, now: NOW + 4 * HOUR - SECOND }),
    is: [1 / 60, 10],
  },
  {
    while: 'rested',
    gauge: 'shiftReset',
    given: state({ duty: OFF_DUTY, now: NOW + 5 * HOUR }),
    is: [0, 10],
  },
  { while: 'no rest restarts it', gauge: 'cycleReset', given: state({ restart: 0 }), is: [undefined, 0] },
] as const)('$gauge while $while', ({ gauge, given, is }) => {
  // A gauge that isn't in the list makes the case fail here, before any comparison.
  const { left, full } = gauges(given).find(({ name }) => name === gauge)!
  expect([inHours(left), inHours(full)]).toEqual(is)
})

const USED_UP = { ...US, driveHoursRemaining: 0, shiftHoursRemaining: 0 }
/**
 * Driving and shift tie at 2 hours, and the shift is expected to be named.
 */
const TIRED = { ...US, driveHoursRemaining: 2 * HOUR, shiftHoursRemaining: 2 * HOUR }
/**
 * Here driving ties with the cycle at 1 hour, and the cycle is expected.
 */
const LATE = { ...US, driveHoursRemaining: HOUR, cycleHoursRemaining: HOUR }

// An untilBreak of 0 is a missed break at the wheel, but no concern in a pause; undefined means
// that none is needed. Two hours left are low and one is last, yet half an hour of break is fine.
// A sleeper without hours waits for the shift reset, 4 hours away. Once that time has passed and
// driving is still at 0, driving is named again.
test.each<{ driver: string; given: GaugeState; next: GaugeName; hours: number; is: string }>([
  { driver: 'drives', given: state({}), next: 'untilBreak', hours: 3, is: 'fine' },
  { driver: 'missed the break', given: state({ untilBreak: 0 }), next: 'untilBreak', hours: 0, is: 'last' },
  { driver: 'needs none', given: state({ untilBreak: undefined }), next: 'driving', hours: 5, is: 'fine' },
  { driver: 'nears the end of a shift', given: state({}, { us: TIRED }), next: 'shift', hours: 2, is: 'low' },
  { driver: 'nears the end of a cycle', given: state({}, { us: LATE }), next: 'cycle', hours: 1, is: 'last' },
  {
    driver: 'takes the break',
    given: state({ duty: OFF_DUTY }, BREAK),
    next: 'break',
    hours: 0.5,
    is: 'fine',
  },
  {
    driver: 'pauses',
    given: state({ duty: OFF_DUTY, untilBreak: 0 }),
    next: 'driving',
    hours: 5,
    is: 'fine',
  },
  {
    driver: 'must sleep',
    given: state({ duty: SLEEPER }, { us: USED_UP }),
    next: 'shiftReset',
    hours: 4,
    is: 'fine',
  },
  {
    driver: 'has slept, and no hours left all the same',
    given: state({ duty: SLEEPER, now: NOW + 5 * HOUR }, { us: { ...US, driveHoursRemaining: 0 } }),
    next: 'driving',
    hours: 0,
    is: 'last',
  },
])('what comes next for a driver who $driver', ({ given, next, hours, is }) => {
  // The duty is passed separately because the same gauges call for different answers at work and
  // at rest.
  const gauge = comingNext(gauges(given), given.duty)!
  expect([gauge.name, inHours(gauge.left), urgency(gauge)]).toEqual([next, hours, is])
})

// In the second case only the cycle is known. Its 50 hours must not be named as the next limit,
// since driving or shift might end sooner.
test.each([
  { when: 'before the first run of the rules', us: hoursLeft.us },
  { when: "while yesterday's log lacks something", us: { ...hoursLeft.us, cycleHoursRemaining: 50 * HOUR } },
])('$when nothing is claimed', ({ us }) => {
  // The break is set to undefined, or the 3 hours of the base state would be an answer.
  expect(comingNext(gauges(state({ untilBreak: undefined }, { us })), DRIVING)).toBeUndefined()
})
