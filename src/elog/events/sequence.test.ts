import { beforeEach, expect, test, vi } from 'vitest'
import { emptyPhone } from '../../../sim/phone/emptyPhone.ts'
import { steppedTime } from '../../../sim/time.ts'
import { db } from '../../config/db.ts'
import { setHomeTimeZone } from '../../core/time/clock.ts'
import { phone } from '../../platform/phone.ts'
import { dashboard } from '../../records/app/dashboard.ts'
import { positionLoss } from '../../records/route/positionLoss.ts'
import type { SeqeventRow } from '../../records/rows/log/seqevent.ts'
import { malfunctionEvent, zoneEvent } from './seqEvents.ts'

const FILE = 'storage/kavrinsequence.txt'

beforeEach(async () => {
  await emptyPhone(-1)
  setHomeTimeZone(-6, false)
})

/** Starts the app again on the same phone. */
async function restart() {
  vi.resetModules()
  const { usePhone: useAgain } = await import('../../platform/phone.ts')
  useAgain(phone)
  const { openKVDDatabase: openAgain } = await import('../../config/db.ts')
  await openAgain()
  return import('./sequence.ts')
}

const events = () => db.read<SeqeventRow>('SELECT * FROM seqevent ORDER BY id')

test.each([
  { when: 'on a new phone', stored: undefined, next: 0 },
  { when: 'after a restart', stored: '{"id":41,"time":5,"eldID":"A1"}\n', next: 42 },
  { when: 'at the end of the numbers', stored: '{"id":65535,"time":5,"eldID":"A1"}\n', next: 0 },
])('the next event’s number $when is $next', async ({ stored, next }) => {
  if (stored) await phone.files.write(FILE, stored)
  const { getNextSeq } = await restart()
  expect(await Promise.all([getNextSeq(), getNextSeq()])).toEqual([next, next + 1])
  const kept = await phone.files.readText(FILE)
  expect(kept.ok && JSON.parse(kept.value)).toMatchObject({ id: next + 1, ...(stored && { eldID: 'A1' }) })
})

test.each(['null', '{"id":', ''])('a damaged file (%s) gives no number twice', async (damaged) => {
  const first = await restart()
  for (const code of ['P', 'E'] as const) await first.addSeqEvent(malfunctionEvent(code))
  await phone.files.write(FILE, damaged)

  const second = await restart()
  await second.addSeqEvent(malfunctionEvent('S'))
  const [{ eldid }, , newest] = await events()
  expect(newest).toMatchObject({ seqnum: 2, eldid })
})

test('an event’s record keeps its fields, whatever the driver types', async () => {
  steppedTime('2026-06-10T14:05')
  dashboard.rawOdometer = 1500.9
  positionLoss.locationErrorOdometer = 1480
  const { addSeqEvent } = await restart()
  await addSeqEvent(malfunctionEvent('P'))
  await addSeqEvent(zoneEvent({ zone: 2, comment: ' fog | "snow" ', location: 'Camp 7' }))
  const [power, zone] = await events()
  expect(power.eventrec).toBe('0000|1|P|061026|140500|1500|0.0')
  expect(zone.eventrec).toBe('0001|1|2|22|2|061026|140500|0|0|20|fog   snow|Camp 7|2')
})
