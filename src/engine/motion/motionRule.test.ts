import { expect, test } from 'vitest'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { IN_YARD_MOVE, NO_MOVE } from '../../records/log/duty.ts'
import { DRIVING, OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { type MotionAction, type MotionInputs, type MotionState, nextMotion } from './motionRule.ts'

const facts = (changes: Partial<MotionInputs>): MotionInputs => ({
  duty: ON_DUTY,
  moveType: NO_MOVE,
  threshold: 5,
  lookedAt: Infinity,
  isUnderWay: false,
  isSeenStanding: true,
  engineMph: 0,
  speedBroadcasting: true,
  gpsMph: 0,
  phoneMph: 0,
  standIn: undefined,
  drivesFromOffDuty: true,
  afterDriving: () => ({ duty: ON_DUTY, isChosen: false }),
  ...changes,
})

const UNHEARD = { engineMph: undefined, speedBroadcasting: false, gpsMph: 40 }

test.each<[string, Partial<MotionInputs>, boolean]>([
  ['on duty at 6 mph', { engineMph: 6 }, true],
  ['on duty at 5 mph', { engineMph: 5 }, false],
  ['in a yard move', { engineMph: 20, moveType: IN_YARD_MOVE }, false],
  ['in the sleeper', { engineMph: 60, duty: SLEEPER }, false],
  ['off duty, by the engine', { engineMph: 20, duty: OFF_DUTY }, true],
  ['off duty, where nobody wants that', { engineMph: 20, duty: OFF_DUTY, drivesFromOffDuty: false }, false],
  ['off duty in somebody’s car', { ...UNHEARD, standIn: 'gps', duty: OFF_DUTY }, false],
  ['parked, the last word of a lost engine being 60 mph', { engineMph: 60, speedBroadcasting: false }, false],
  ['by the phone alone', { ...UNHEARD, standIn: 'gps' }, true],
  ['by a phone that may only keep it going', { ...UNHEARD, standIn: 'gps while driving' }, false],
  ['by a phone that doesn’t count', { ...UNHEARD, engineMph: 60, standIn: 'zero' }, false],
])('whether driving begins %s', (_, changes, begins) => {
  expect(nextMotion({ testSpeed: 0 }, facts(changes), 0).actions.includes('begin driving')).toBe(begins)
})

const chosenBefore = () => ({ duty: OFF_DUTY, isChosen: true }) as const

/** The truck stands for ten minutes of driving. `at` changes single seconds. Answers in which second the test asks, and ends driving. */
function standing(at: (second: number) => Partial<MotionInputs> & { now?: number }) {
  let state: MotionState = { testSpeed: 0 }
  const seen: Partial<Record<MotionAction, number>> = {}
  for (let second = 0; second <= 10 * (MINUTE / SECOND); second += 10) {
    const { now = second * SECOND, ...changes } = at(second)
    const step = nextMotion(state, facts({ duty: DRIVING, ...changes }), now)
    // His phone moves with his truck.
    state = step.actions.includes('drive on') ? { ...step.state, stop: undefined } : step.state
    for (const action of step.actions) seen[action] ??= second
  }
  return [seen.ask, seen['end driving']]
}

test.each<[string, Parameters<typeof standing>[0], (number | undefined)[]]>([
  ['it stands', () => ({}), [300, 360]],
  ['the ticks come a moment early', (second) => ({ now: second * 999.9 }), [300, 360]],
  ['it moves up in a queue', (second) => ({ engineMph: second === 120 ? 8 : 0 }), [430, 490]],
  ['the phone still moves', (second) => ({ phoneMph: second < 200 ? 20 : 0 }), [500, 560]],
  ['he has said already what he does then', () => ({ afterDriving: chosenBefore }), [undefined, 60]],
  [
    'he has, but nobody tells a speed for two minutes',
    (second) => ({ afterDriving: chosenBefore, isSeenStanding: second > 120 }),
    [undefined, 130],
  ],
  ['the clock is set back', (second) => ({ now: second * SECOND - (second >= 100 ? HOUR : 0) }), [400, 460]],
  [
    'only the phone tells a speed',
    () => ({ ...UNHEARD, standIn: 'gps while driving' }),
    [undefined, undefined],
  ],
])('the end of driving, when %s', (_, at, seconds) => {
  expect(standing(at)).toEqual(seconds)
})

test.each([
  { sees: 'that his truck stands', isSeenStanding: true, ended: [359, undefined] },
  { sees: 'him at home', isSeenStanding: false, ended: [undefined, 359] },
  {
    sees: 'that it stands, and he had tapped his next duty',
    afterDriving: chosenBefore,
    ended: [59, undefined],
  },
])(
  'if the phone slept from the halt on, and sees $sees, he has driven until six minutes after it, or one',
  (told) => {
    const { ended, ...seenThen } = told
    let { state } = nextMotion({ testSpeed: 0 }, facts({ duty: DRIVING }), 0)
    const seen = [600, 660].map((second) => {
      state = nextMotion(state, facts({ duty: DRIVING, ...seenThen }), second * SECOND).state
      return state.endedAt && state.endedAt / SECOND
    })
    expect(seen).toEqual(ended)
  },
)

test.each([
  { when: 'at full speed: driving goes on until the truck stands', isUnderWay: true, begins: true },
  { when: 'while it rolls into its place: that holds', isUnderWay: false, begins: false },
])('he chooses to rest $when', ({ isUnderWay, begins }) => {
  const driven = nextMotion({ testSpeed: 0 }, facts({ duty: DRIVING, engineMph: 60, isUnderWay: true }), 0)
  // Off Duty, the engine's broadcast speed stays 0.
  const chosen = nextMotion(driven.state, facts({ duty: OFF_DUTY, isUnderWay }), 10 * SECOND)
  expect(chosen.actions.includes('begin driving')).toBe(begins)
})
