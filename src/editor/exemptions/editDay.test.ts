import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { MINUTE } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { NO_CHANGE } from '../../elog/changeDay.ts'
import { DRIVING, ON_DUTY } from '../../records/log/elogRow.ts'
import { editDay } from './editDay.ts'

test('who would remove recorded driving hears that it stands, not that he may try again', async () => {
  const { driver, truck, phone, time } = await simulatedDay({ engineDevice: true })
  await driver.goes(ON_DUTY)
  truck.drive()
  await time.passes(10 * MINUTE)
  const edited = editDay(todayMidnight(), (rows) => ({
    ...NO_CHANGE,
    deletes: rows.filter(({ status }) => status === DRIVING),
  }))
  await expect.poll(() => phone.dialogs.open).toMatchObject([{ title: 'INVALID DUTY' }])
  phone.dialogs.answer('Ok')
  expect(await edited).toBe(false)
})
