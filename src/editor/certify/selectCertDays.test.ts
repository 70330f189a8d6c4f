/*
 * Runs the certification of several days against a simulated phone and server: once to the end,
 * and once with storage that refuses the pictures. `signsForAll` plays the driver in both, and the
 * list of open days shows the result.
 */
import { beforeEach, expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { setConfigID } from '../../config/settings.ts'
import { modalButton } from '../../core/screen/prompts/prompt.ts'
import { MINUTE } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { missingCerts } from '../../elog/day/missingCerts.ts'
import { certification } from '../../records/log/certification.ts'
import { signs } from '../testing/signs.ts'
import { openCertDays } from './selectCertDays.ts'

let day: Awaited<ReturnType<typeof simulatedDay>>

beforeEach(async () => {
  day = await simulatedDay()
  setConfigID('DAYS_CERT_REQ', 0)
  // Fills the list of open days, which both tests copy before they sign.
  await missingCerts()
})

/** Both questions, and the signature. */
async function signsForAll(): Promise<void> {
  const { certifySelectedDays } = openCertDays()
  // Not awaited: it waits for the answers that the following lines give.
  void certifySelectedDays({ all: true })
  for (const _question of [1, 2]) {
    // Lets the next question appear before its first button is pressed.
    await day.time.settled()
    modalButton(1)
  }
  await day.time.settled()
  await signs()
  await day.time.passes(2 * MINUTE)
}

test('one signature certifies all days, and each has a picture of its own', async () => {
  // A copy, because certifying changes the list that the result is compared with.
  const open = [...certification.certDayList]
  // With a single day the test would say nothing about one signature serving several.
  expect(open.length).toBeGreaterThan(1)
  await signsForAll()
  expect(certification.certDayList).toEqual([])
  const sent = day.server.holdings.received.signatures.map(({ RECTIME, size }) => [Number(RECTIME), size])
  expect(sent).toEqual(open.map((logDay) => [logDay, 3]))
})

test('on a full phone the driver hears that his days are not certified, and they stay in the list', async () => {
  const open = [...certification.certDayList]
  // The first picture can't be written, so `certifyDays` stops before it certifies a day, and no
  // signature row may exist.
  day.phone.files.trouble = 'full'
  await signsForAll()
  expect(day.phone.dialogs.open.at(-1)?.title).toBe('SIGNATURE PROBLEM')
  expect(certification.certDayList).toEqual(open)
  expect(await db.read('SELECT 1 FROM signature')).toEqual([])
  expect(open).toContain(dayDelta(todayMidnight(), -1))
})
