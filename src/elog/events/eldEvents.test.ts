import { beforeEach, expect, test } from 'vitest'
import { emptyPhone } from '../../../sim/phone/emptyPhone.ts'
import { steppedTime } from '../../../sim/time.ts'
import { db } from '../../config/db.ts'
import { HOUR } from '../../core/text/units.ts'
import { malfunctions } from '../../records/engine/malfunctions.ts'
import type { EventlogRow } from '../../records/rows/log/eventlog.ts'
import { at, DAY } from '../testing/testLog.ts'
import { APP_EVENT, eldEdit, saveEldEdits, saveEldEvent } from './eldEvents.ts'

beforeEach(async () => {
  await emptyPhone()
})

const noted = () => db.read<EventlogRow>('SELECT * FROM eventlog ORDER BY rowid')

test('events of the same moment keep apart: the server knows each by its time', async () => {
  steppedTime('2026-06-10T08:00')
  await Promise.all(['one', 'two', 'three'].map((text) => saveEldEdits(text)))
  const now = Date.now()
  expect((await noted()).map(({ rectime }) => rectime)).toEqual([now, now + 1, now + 2])
})

test('an edit belongs to its log day and driver, and an official’s to his signature', async () => {
  await saveEldEdits('Installed', {
    type: APP_EVENT,
    peopleID: -1,
    logDate: at('15:30'),
    eventDetails: `a "b" 'c'`,
  })
  await db.transact([eldEdit('Allowed', { logDate: DAY, extramsg: 'picture' })])
  expect(await noted()).toMatchObject([
    { eventtype: 5, peopleid: -1, logdate: DAY, freq: 'a b c', extramsg: null, uploaded: 0 },
    { eventtype: 3, peopleid: 7, logdate: DAY, freq: null, extramsg: 'picture' },
  ])
})

test('a malfunction is noted once in its time, also when two see it together', async () => {
  const time = steppedTime('2026-06-10T08:00')
  const malfunction = { eventCode: 'P', freq: HOUR }
  await saveEldEvent('No power', malfunction)
  expect(await noted()).toEqual([])

  malfunctions.startReportingEldEvents = true
  await Promise.all([saveEldEvent('No power', malfunction), saveEldEvent('No power', malfunction)])
  await saveEldEvent('No data', malfunction)
  expect((await noted()).map(({ msg }) => msg)).toEqual(['No power', 'No data'])
  await time.passes(HOUR)
  await saveEldEvent('No power', malfunction)
  expect(await noted()).toHaveLength(3)
})
