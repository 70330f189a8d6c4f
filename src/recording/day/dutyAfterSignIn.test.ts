import { expect, test } from 'vitest'
import { at, rowsOf } from '../../elog/testing/testLog.ts'
import { type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { dutyAfterSignIn } from './dutyAfterSignIn.ts'

test.each<{ log: string; told: Duty; goesOn: Duty }>([
  { log: '', told: ON_DUTY, goesOn: ON_DUTY },
  { log: 'off 0-7, on 7-8:50', told: OFF_DUTY, goesOn: ON_DUTY },
  // The driver has just stopped, perhaps at a dock.
  { log: 'off 0-7, drive 7-8:50', told: OFF_DUTY, goesOn: ON_DUTY },
  { log: 'drive 7-8:50, on?7 8:50-9', told: ON_DUTY, goesOn: ON_DUTY },
  { log: 'off 0-7, on 7-7:50', told: ON_DUTY, goesOn: OFF_DUTY },
  { log: 'on 0-1, sleep 1-2', told: ON_DUTY, goesOn: SLEEPER },
])('after "$log" and the carrier’s $told he goes on with $goesOn', ({ log, told, goesOn }) => {
  expect(dutyAfterSignIn(rowsOf(log), told, at('9'))).toBe(goesOn)
})
