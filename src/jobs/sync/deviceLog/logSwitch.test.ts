import { expect, test } from 'vitest'
import '../../../../sim/queues.ts'
import { office } from '../../../../sim/office.ts'
import { db } from '../../../config/db.ts'
import { deviceLogWishes, flushDeviceLog, openLogNumber } from '../../../core/deviceLog.ts'
import { SECOND } from '../../../core/text/units.ts'
import type { Reply } from '../../../server/request.ts'
import { getJobs, WHOLE_LIST } from '../getJobs.ts'

async function logAfter(...replies: Reply[]) {
  const day = await office()
  await db.write("INSERT INTO settings (cfgid, value) VALUES ('USER_KEY', 'k3y-0f-dale')")
  await db.write('INSERT INTO seqevent (eventtime) VALUES (1781100000000)')
  await db.write("INSERT INTO sendqueue (email) VALUES ('officer@state.example')")
  const number = openLogNumber
  for (const reply of replies) {
    day.says = reply
    await getJobs(WHOLE_LIST)
  }
  await flushDeviceLog()
  const read = await day.phone.files.readText(`storage/hosbackupdata/DiagnosticLive-${number}.txt`)
  await day.time.passes(6 * SECOND)
  return { log: read.ok ? read.value : '', hasNewFile: openLogNumber > number }
}

test.each([
  { says: [{}], isOn: false, dumps: false },
  { says: [{ ENABLEDEVICELOG: 1 }], isOn: true, dumps: false },
  { says: [{ ENABLEDEVICELOG: 1, DUMPCONSOLE: 1 }], isOn: true, dumps: true },
  { says: [{ DUMPCONSOLE: 1 }, { ENABLEDEVICELOG: 1 }], isOn: true, dumps: true },
  { says: [{ DUMPCONSOLE: 1 }, { ENABLEDEVICELOG: 0 }, { ENABLEDEVICELOG: 1 }], isOn: true, dumps: false },
  { says: [{ ENABLEDEVICELOG: 1 }, {}], isOn: false, dumps: false },
])('after $says the device log is on: $isOn, and holds a dump: $dumps', async ({ says, isOn, dumps }) => {
  const { log, hasNewFile } = await logAfter(...says)
  expect([deviceLogWishes.isLogOn, log.includes('SEQEVENT TABLE DATA'), hasNewFile]).toEqual([
    isOn,
    dumps,
    dumps,
  ])
})

test('a large dump tells of the tables, and no secret', async () => {
  const { log } = await logAfter({ ENABLEDEVICELOG: 1, DUMPCONSOLE: 2 })
  expect(log).toContain(`SEQEVENT TABLE DATA ${'-'.repeat(38)}: (1)`)
  expect(log).toContain(`elog (not uploaded) TABLE DATA ${'-'.repeat(38)}: (0)`)
  expect(log).toContain(`HOSBACKUP FOLDERS ${'-'.repeat(38)}: (1)`)
  expect(log).toContain(`SENDQUEUE LOG TABLE DUMP ${'-'.repeat(38)}: (1)`)
  expect(log).toContain('"email":"officer@state.example"')
  expect(log).not.toContain('k3y-0f-dale')
})
