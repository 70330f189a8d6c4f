import { expect, test } from 'vitest'
import { at, rowsOf } from '../../elog/testing/testLog.ts'
import { type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { dutyAfterSignIn } from './dutyAfterSignIn.ts'

const NOW = at('9')
const [unheard, heard] = [0, 1]

test.each<{ log: string; uploaded: number; told: Duty; goesOn: Duty; isTakenOver?: true }>([
  { log: '', uploaded: heard, told: ON_DUTY, goesOn: ON_DUTY },
  { log: 'off 0-7, on 7-8:50', uploaded: unheard, told: OFF_DUTY, goesOn: ON_DUTY },
  { log: 'off 0-7, on 7-8:50', uploaded: unheard, told: OFF_DUTY, goesOn: OFF_DUTY, isTakenOver: true },
  // The driver has just stopped, perhaps at a dock.
  { log: 'off 0-7, drive 7-8:50', uploaded: unheard, told: OFF_DUTY, goesOn: ON_DUTY },
  { log: 'drive 7-8:50, on?7 8:50-9', uploaded: heard, told: ON_DUTY, goesOn: ON_DUTY, isTakenOver: true },
  { log: 'off 0-7, on 7-7:50', uploaded: heard, told: ON_DUTY, goesOn: OFF_DUTY },
  // This phone has gone on telling rest, while the driver was on duty with another one, and lost it.
  { log: 'on 2-3, off 3-9', uploaded: at('3'), told: ON_DUTY, goesOn: OFF_DUTY, isTakenOver: true },
  { log: 'on 0-1, sleep 1-2', uploaded: unheard, told: ON_DUTY, goesOn: SLEEPER },
])('after "$log" and the carrier’s $told he goes on with $goesOn', (driver) => {
  const rows = rowsOf(driver.log).map((row) => ({ ...row, uploaded: driver.uploaded }))
  expect(dutyAfterSignIn(rows, driver.told, NOW, driver.isTakenOver ?? false)).toBe(driver.goesOn)
})
