import { expect, test } from 'vitest'
import { HEARD } from '../rows/heard.ts'
import { rowsOf, textOf } from '../testing/testLog.ts'
import { planLostAnswer } from './lostAnswer.ts'

// A star: entered by the driver. A circumflex: by the carrier's office.

test.each([
  { agreed: 'on 7-8', sent: 'on 7-9', copy: 'on 7-9', heard: 'on 7-9' },
  { agreed: 'on 7-8', sent: 'on 7-9', copy: 'on 7-8, off 8-10', heard: 'on 7-8' },
  { agreed: 'on 7-8', sent: 'on 7-10', copy: 'on 7-9, off 9-10', heard: 'on 7-8' },
  { agreed: 'on 7-8', sent: 'on 7-9', copy: 'sleep^ 7-9', heard: 'on 7-9' },
  { agreed: 'sleep 0-8', sent: 'off^ 0-8', copy: 'off^ 0-8', heard: 'off^ 0-8' },
  { agreed: 'off 0-8', sent: 'off^ 0-8', copy: 'off 0-8', heard: 'off 0-8' },
  { agreed: 'off^ 0-8', sent: 'on* 0-8', copy: 'off^ 0-8', heard: 'off^ 0-8' },
  { agreed: 'on 7-9', sent: 'on 7-9, fuel 8-8', copy: 'on 7-9, fuel 8-8', heard: 'on 7-9, fuel 8-8' },
  { agreed: 'on 7-9', sent: 'on 7-9, fuel 8-8', copy: 'on 7-9', heard: 'on 7-9' },
])('the carrier had $agreed, was sent $sent and tells $copy: it had heard $heard', (told) => {
  const [agreed, sent] = [told.agreed, told.sent].map((log) =>
    rowsOf(log).map((row) => ({ ...row, uploaded: HEARD })),
  )
  const plan = planLostAnswer([], rowsOf(told.copy), { agreed, sent })
  expect(textOf(plan.agreed ?? [])).toBe(told.heard)
})
