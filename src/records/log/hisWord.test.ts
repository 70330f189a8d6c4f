import { expect, test } from 'vitest'
import { MINUTE } from '../../core/text/units.ts'
import { DRIVING, type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from './elogRow.ts'
import { afterDriving, untold } from './hisWord.ts'

/** In minutes: when the driver chose his duty, and from when to when the truck drove. */
test.each<[string, Duty, [number, number, number], ReturnType<typeof afterDriving>]>([
  ['rests, still rolling into his place', OFF_DUTY, [0.7, 0, 0.9], { duty: OFF_DUTY, isChosen: true }],
  ['rests, and moves to another place', SLEEPER, [0, 8, 12], { duty: SLEEPER, isChosen: true }],
  ['rests at full speed, and drives on', OFF_DUTY, [0, 0, 60], { duty: ON_DUTY, isChosen: false }],
  ['rests, and drives again much later', OFF_DUTY, [0, 60, 61], { duty: ON_DUTY, isChosen: false }],
  ['works, still rolling to the dock', ON_DUTY, [0.7, 0, 0.9], { duty: ON_DUTY, isChosen: true }],
  ['works, and drives to the next dock', ON_DUTY, [0, 2, 9], { duty: ON_DUTY, isChosen: false }],
  ['has chosen to drive', DRIVING, [0, 0, 1], { duty: ON_DUTY, isChosen: false }],
])('who %s', (_, chosenDuty, [chosen, since, until], after) => {
  const drive = { since: since * MINUTE, until: until * MINUTE }
  expect(afterDriving({ chosenDuty, chosenAt: chosen * MINUTE }, drive)).toEqual(after)
})

test.each<[string, Duty, number, { status: Duty; isHisWord: boolean }]>([
  ['rests', SLEEPER, 9 * 60, { status: SLEEPER, isHisWord: true }],
  ['works, and is back within the hour', ON_DUTY, 60, { status: ON_DUTY, isHisWord: true }],
  ['works, and is away for longer', ON_DUTY, 61, { status: OFF_DUTY, isHisWord: false }],
  ['drives: nobody does so untold', DRIVING, 5, { status: ON_DUTY, isHisWord: true }],
])('whose app ends while he %s', (_, status, minutes, goesOn) => {
  expect(untold({ status, endtime: 0 }, minutes * MINUTE)).toMatchObject(goesOn)
})
