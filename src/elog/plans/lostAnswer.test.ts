import { expect, test } from 'vitest'
import { HEARD } from '../rows/heard.ts'
import { rowsOf, textOf } from '../testing/testLog.ts'
import { planLostAnswer } from './lostAnswer.ts'

test.each([
  { sent: 'on 7-9, fuel 8-8', copy: 'on 7-9, fuel 8-8', agreed: 'on 7-9, fuel 8-8' },
  { sent: 'on 7-9, fuel 8-8', copy: 'on 7-9', agreed: undefined },
  { sent: 'on 7-9', copy: 'on 7-8, off 8-10', agreed: undefined },
  // He had deleted the fuel stop before.
  { sent: 'on 7-9', copy: 'on 7-9, fuel 8-8', agreed: undefined },
  // He has gone on with another phone.
  { sent: 'on 7-9', copy: 'on 7-10, off 10-11', agreed: 'on 7-9' },
])('the carrier was sent $sent and tells $copy: both agree on $agreed', ({ sent, copy, agreed }) => {
  const own = rowsOf('on 7-9').map((row) => ({ ...row, uploaded: 0 }))
  const plan = planLostAnswer(own, rowsOf(copy), rowsOf(sent))
  expect(plan.agreed && textOf(plan.agreed)).toBe(agreed)
  expect(plan.agreed?.every(({ uploaded }) => uploaded === HEARD) ?? plan.updates.length === 0).toBe(true)
})
