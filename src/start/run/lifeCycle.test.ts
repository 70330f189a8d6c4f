import { expect, test, vi } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { simulatedPhone } from '../../../sim/phone/simulatedPhone.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { resetToPages } from '../../core/screen/pages/pageStack.ts'
import { raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { setCurrentLogDate } from '../../elog/day/shownDay.ts'
import { toggleDashCam } from '../../inspection/dashcam/dashCam.ts'
import { RECORDED_VIDEOS, readSegments } from '../../inspection/dashcam/segments.ts'
import { phone, usePhone } from '../../platform/phone.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { areHoursKnown } from '../../records/log/hoursLeft.ts'
import { endingInOrder } from './endingInOrder.ts'

test('what was logged is in its file before the app starts anew', async () => {
  const own = simulatedPhone()
  const atReload = new Promise((found) => {
    own.lifeCycle.reload = () => found(own.files.readText('storage/hosbackupdata/DiagnosticLive-0.txt'))
  })
  usePhone(endingInOrder(own))
  deviceLog('The last word', 'always')
  phone.lifeCycle.reload()
  expect(await atReload).toMatchObject({ ok: true, value: expect.stringContaining('The last word') })
})

test.each([
  { minutes: 3, shows: -1 },
  { minutes: 4, shows: 0 },
  { minutes: 4, shows: -1, question: 'OPEN' },
])(
  'after $minutes minutes in the background the log shows day $shows',
  async ({ minutes, shows, question }) => {
    const { phone, time } = await simulatedDay()
    await setCurrentLogDate(dayDelta(todayMidnight(), -1))
    if (question) raisePrompt({ title: question, buttons: ['Ok'] })
    phone.lifeCycle.pause()
    time.sleeps(minutes * MINUTE)
    phone.lifeCycle.resume()
    await time.settled()
    expect(eLogData.currentLogDate).toBe(dayDelta(todayMidnight(), shows))
  },
)

test.each([
  { slept: 'an hour', hours: 1 },
  { slept: 'over midnight', hours: 20 },
])('a phone that has slept $slept tells the hours left at once', async ({ hours }) => {
  const { phone, time } = await simulatedDay()
  await resetToPages('home')
  await time.passes(2 * MINUTE)
  phone.lifeCycle.pause()
  time.sleeps(hours * HOUR)
  phone.lifeCycle.resume()
  await time.passes(SECOND)
  expect(areHoursKnown()).toBe(true)
})

test('what was logged is in its file when the app goes to the background', async () => {
  const { phone, time } = await simulatedDay()
  deviceLog('Perhaps the last word', 'always')
  phone.lifeCycle.pause()
  await time.settled()
  const file = await phone.files.readText('storage/hosbackupdata/DiagnosticLive-0.txt')
  expect(file).toMatchObject({ ok: true, value: expect.stringContaining('Perhaps the last word') })
})

test('the dash camera rests while the app is in the background', async () => {
  const { phone, time } = await simulatedDay()
  const film = vi.spyOn(phone.media, 'film')
  phone.lifeCycle.resume()
  expect(film).not.toHaveBeenCalled()
  void toggleDashCam()
  await time.passes(MINUTE)
  phone.lifeCycle.pause()
  await time.passes(15 * MINUTE)
  expect([film.mock.calls.length, (await readSegments(RECORDED_VIDEOS)).length]).toEqual([1, 1])
  phone.lifeCycle.resume()
  expect(film).toHaveBeenCalledTimes(2)
})
