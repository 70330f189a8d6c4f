import { expect, test } from 'vitest'
import { HOUR, MINUTE } from '../../core/text/units.ts'
import { at, DAY } from '../../elog/testing/testLog.ts'
import { BY_HAND, BY_YARD, IN_YARD_MOVE, NO_MOVE } from './duty.ts'
import { DRIVING, type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from './elogRow.ts'
import { afterPause, answerExpected, hasDrivenOn } from './pause.ts'

const NAMES = { [OFF_DUTY]: 'off', [SLEEPER]: 'sleep', [DRIVING]: 'drive', [ON_DUTY]: 'on' }

/** `chosen`: his last word, of 8:55. Each pause begins at 9:00. */
test.each<{ duty: Duty; chosen?: Duty; isInYard?: true; slept: string; ended: string; endedLong: string }>([
  { duty: OFF_DUTY, slept: 'off since 7', ended: 'off since 7', endedLong: 'off since 7' },
  { duty: ON_DUTY, slept: 'on since 7', ended: 'on since 7', endedLong: 'off since 9' },
  { duty: ON_DUTY, isInYard: true, slept: 'yard since 7', ended: 'on since 9', endedLong: 'off since 9' },
  { duty: DRIVING, slept: 'on since 9.1', ended: 'on since 9', endedLong: 'off since 9' },
  {
    duty: DRIVING,
    chosen: SLEEPER,
    slept: 'sleep since 9',
    ended: 'sleep since 9',
    endedLong: 'sleep since 9',
  },
])('$duty at nine (chosen: $chosen, in a yard: $isInYard)', ({ duty, chosen, isInYard, ...becomes }) => {
  const move = isInYard
    ? ({ moveType: IN_YARD_MOVE, moveOrigin: BY_YARD } as const)
    : ({ moveType: NO_MOVE, moveOrigin: BY_HAND } as const)
  const drive = { since: at(duty === DRIVING ? '8:56' : '7'), movedAt: at('9') - MINUTE }
  const word = { chosenDuty: chosen ?? ON_DUTY, chosenAt: at(chosen === undefined ? '6' : '8:55') }
  const did = { duty, ...move, ...drive, ...word }
  const after = (to: string, isSleep?: true) => {
    const doing = afterPause(did, { from: at('9'), to: at(to), isSleep })
    return `${doing.moveType === IN_YARD_MOVE ? 'yard' : NAMES[doing.duty]} since ${(doing.since - DAY) / HOUR}`
  }
  expect({ slept: after('9:40', true), ended: after('9:40'), endedLong: after('10:10') }).toEqual(becomes)
})

test('who halts at 8:56, and puts his phone away at nine, has driven until 9:03', () => {
  const word = { chosenDuty: ON_DUTY, chosenAt: at('6') } as const
  const did = {
    duty: DRIVING,
    moveType: NO_MOVE,
    moveOrigin: BY_HAND,
    since: at('8'),
    movedAt: at('8:56'),
  } as const
  const pause = { from: at('9:01'), to: at('10'), isSleep: true } as const
  expect(afterPause({ ...did, ...word }, pause)).toMatchObject({ duty: ON_DUTY, since: at('9:03') })
})

/** Half an hour at work, with a device that remembers nothing. */
const SHOWN = {
  ms: HOUR / 2,
  hasDriven: false,
  hasMoved: false,
  isHisWay: false,
  isRemembered: false,
  isRestAssumed: false,
}

test.each<{ who: string; shown: Partial<typeof SHOWN>; asked?: Duty }>([
  {
    who: 'drove when his app ended, and stands elsewhere',
    shown: { hasDriven: true, hasMoved: true },
    asked: DRIVING,
  },
  { who: 'halted before his phone slept', shown: { hasDriven: true } },
  { who: 'drove from dock to dock', shown: { hasMoved: true, isHisWay: true }, asked: DRIVING },
  { who: 'rode to his lunch in another car', shown: { hasMoved: true } },
  {
    who: 'drove where the device has kept it',
    shown: { hasDriven: true, hasMoved: true, isHisWay: true, isRemembered: true },
  },
  {
    who: 'drove when his battery ended, and charged it over night',
    shown: { ms: 10 * HOUR, hasDriven: true, hasMoved: true, isRestAssumed: true },
    asked: ON_DUTY,
  },
  { who: 'worked without his app for long', shown: { ms: 1.5 * HOUR, isRestAssumed: true }, asked: ON_DUTY },
  { who: 'worked in the evening, and slept', shown: { ms: 10 * HOUR, isRestAssumed: true } },
])('who $who is proposed $asked', ({ shown, asked }) => {
  const word = { chosenDuty: ON_DUTY, chosenAt: at('8:55') } as const
  expect(answerExpected({ ...SHOWN, ...shown }, word)).toBe(asked)
})

test.each([
  { minutes: 40, miles: 48, drivenOn: true },
  { minutes: 40, miles: 30, drivenOn: false },
  { minutes: 70, miles: 87, drivenOn: false },
])(
  'in $minutes minutes, $miles miles leave no time for a halt: $drivenOn',
  ({ minutes, miles, drivenOn }) => {
    expect(hasDrivenOn(minutes * MINUTE, miles)).toBe(drivenOn)
  },
)
