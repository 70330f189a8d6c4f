/*
 * Shows notices on stepped time and a simulated phone, then looks at the banner's text or at what
 * the phone's screen was told to say. The records are reset before each test, so that no notice
 * carries over.
 */
import { beforeEach, expect, test } from 'vitest'
import { type SimulatedPhone, simulatedPhone } from '../../sim/phone/simulatedPhone.ts'
import { steppedTime } from '../../sim/time.ts'
import { resetRecords } from '../core/record.ts'
import { SECOND } from '../core/text/units.ts'
import { usePhone } from '../platform/phone.ts'
import { roadside } from '../records/log/roadside.ts'
import { banner, showAndReadMessage } from './notices.ts'
import { setConfigID } from './settings.ts'

let phone: SimulatedPhone

beforeEach(() => {
  resetRecords()
  phone = simulatedPhone()
  usePhone(phone)
})

test('a notice stays for 15 seconds, also when it follows another', async () => {
  const time = steppedTime()
  showAndReadMessage('first')
  await time.passes(10 * SECOND)
  showAndReadMessage('second')
  // By now 24 seconds have passed since the first notice and 14 since the second. A timer left
  // from the first would have emptied the banner at 15.
  await time.passes(14 * SECOND)
  expect(banner.notificationMessage).toBe('second')
  await time.passes(2 * SECOND)
  expect(banner.notificationMessage).toBe('')
})

test('a long message is cut, and its tags are left out', () => {
  steppedTime()
  // The tags, the word and the space make 12 characters, and 288 more make exactly 300: the
  // longest message that isn't cut.
  showAndReadMessage(`<b>Call</b> ${'x'.repeat(288)}`)
  expect(banner.notificationMessage).toBe(`Call ${'x'.repeat(288)}`)
  showAndReadMessage(`${'x'.repeat(300)}y`)
  expect(banner.notificationMessage).toBe(`${'x'.repeat(300)} . . .`)
})

test('a driver who wants it hears the notice twice, and no officer does', async () => {
  const time = steppedTime()
  setConfigID('TEXT_TO_SPEECH', 1)
  roadside.startedRecap = true
  showAndReadMessage('Call the office')
  await time.passes(20 * SECOND)
  expect(phone.screen.noticed).toEqual([])
  roadside.startedRecap = false
  // The reading starts when the recap ends, and is repeated 3 seconds after it is done: one after
  // 2 seconds, both after 4.
  await time.passes(2 * SECOND)
  expect(phone.screen.noticed).toHaveLength(1)
  await time.passes(2 * SECOND)
  expect(phone.screen.noticed).toEqual(['says Call the office', 'says Call the office'])
})
