import { expect, onTestFinished, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { MINUTE } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { NO_CHANGE } from '../../elog/changeDay.ts'
import { logUploadWanted } from '../../elog/uploadWanted.ts'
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

test('what he edits is sent at once, and not with the half-hourly upload', async () => {
  await simulatedDay()
  const sources: string[] = []
  onTestFinished(logUploadWanted.on(({ source }) => sources.push(source)))
  const isDone = await editDay(todayMidnight(), (rows) => ({
    ...NO_CHANGE,
    updates: rows.map((row) => ({ ...row, reason: 'Dock 4' })),
  }))
  expect([isDone, sources]).toEqual([true, ['editDay']])
})
