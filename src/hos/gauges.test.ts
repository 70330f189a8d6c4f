/*
 * Checks the time left and the full scale of each gauge, and which limit nextLimit picks. Every
 * case starts from one driver at the wheel under the 2020 rules and changes only what it is about.
 */
import { expect, test } from 'vitest'
import { HOUR, MINUTE } from '../core/units.ts'
import { DRIVING, OFF_DUTY, ON_DUTY } from '../records/elogRow.ts'
import { hoursLeft } from '../records/hoursLeft.ts'
import { type GaugeName, type GaugeState, gauges, nextLimit } from './gauges.ts'

/**
 * A fixed present, so that the ends of the rests are exact distances from it.
 */
const NOW = 1_700_000_000_000

const US = {
  ...hoursLeft.us,
  driveHoursRemaining: 5 * HOUR,
  shiftHoursRemaining: 7 * HOUR,
  cycleHoursRemaining: 30 * HOUR,
  endShiftReset: NOW + 4 * HOUR,
  endCycleReset: NOW + 28 * HOUR,
  maxDriveHours: 14 * HOUR,
}
/**
 * Only the driving hours differ, so a 2 in place of 5 proves that the Canadian hours were read.
 */
const CANADIAN = { ...US, driveHoursRemaining: 2 * HOUR }

const state = (given: Partial<GaugeState>, hours: Partial<typeof hoursLeft> = {}): GaugeState => ({
  hours: { ...hoursLeft, us: US, canadian: CANADIAN, nextBreak: 3 * HOUR, ...hours },
  isCanadian: false,
  hasNewRules: true,
  duty: DRIVING,
  cycle: 70 * HOUR,
  restart: 34,
  breakTaken: 0,
  now: NOW,
  ...given,
})

const shown = (given: GaugeState, name: GaugeName) => {
  // An unknown time left reads as 0 here, so these cases can't tell the two apart.
  const { left = 0, full } = gauges(given).find((gauge) => gauge.name === name)!
  return [left / HOUR, full / HOUR]
}

// Before 2020 nextBreak is a point in time, so NOW + HOUR leaves one hour; under the new rules it
// is a length. A break of 12 minutes leaves 18 of 30, or 0.3 hours. A driver at work still needs
// the full rest, and a rest that ended an hour ago is cut off at 0.
test.each([
  { while: 'driving', gauge: 'driving', given: state({}), is: [5, 11] },
  { while: 'driving in Canada', gauge: 'driving', given: state({ isCanadian: true }), is: [2, 11] },
  { while: 'driving', gauge: 'untilBreak', given: state({}), is: [3, 8] },
  { while: 'driving in Canada', gauge: 'untilBreak', given: state({ isCanadian: true }), is: [0, 8] },
  {
    while: 'driving before 2020',
    gauge: 'untilBreak',
    given: state({ hasNewRules: false }, { nextBreak: NOW + HOUR }),
    is: [1, 14],
  },
  {
    while: 'taking a break',
    gauge: 'break',
    given: state({ breakTaken: 12 * MINUTE }, { takingBreak: true }),
    is: [0.3, 0.5],
  },
  { while: 'working', gauge: 'shiftReset', given: state({ duty: ON_DUTY }), is: [10, 10] },
  { while: 'resting', gauge: 'shiftReset', given: state({ duty: OFF_DUTY }), is: [4, 10] },
  {
    while: 'rested',
    gauge: 'shiftReset',
    given: state({ duty: OFF_DUTY, now: NOW + 5 * HOUR }),
    is: [0, 10],
  },
  { while: 'resting', gauge: 'cycleReset', given: state({ duty: OFF_DUTY }), is: [28, 34] },
  { while: 'no rest restarts the cycle', gauge: 'cycleReset', given: state({ restart: 0 }), is: [0, 0] },
] as const)('$gauge while $while', ({ gauge, given, is }) => {
  expect(shown(given, gauge)).toEqual(is)
})

// The break is nearest with 3 hours against 5, 7 and 30. At 0 it is dropped instead of sorting
// first, which leaves driving, or the cycle once that has a single hour.
test.each([
  [{}, 'untilBreak'],
  [{ nextBreak: 0 }, 'driving'],
  [{ nextBreak: 0, us: { ...US, cycleHoursRemaining: HOUR } }, 'cycle'],
] as const)('the next limit %#', (hours, name) => {
  expect(nextLimit(gauges(state({}, hours)))?.name).toBe(name)
})
