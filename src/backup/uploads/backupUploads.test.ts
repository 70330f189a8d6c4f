/*
 * Uploads backup files to a simulated server, and checks when a log counts as sent and how long a
 * caller waits. The clock starts a minute before midnight, so that an upload can end on the next
 * day.
 */
import { beforeEach, expect, test } from 'vitest'
import { openCarrier } from '../../../sim/carrier/carrier.ts'
import { driverPhone, signIn } from '../../../sim/carrier/driverPhone.ts'
import { steppedTime } from '../../../sim/time.ts'
import { configNumber } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { SECOND } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { phone } from '../../platform/phone.ts'
import { getBackupAPI } from '../../server/hosts/addresses.ts'
import { backupPath } from '../folder/backupFolder.ts'
import { uploadELOGBackupFile, uploadMemSnapBackupFile } from './backupUploads.ts'

const carrier = openCarrier()
let time: ReturnType<typeof steppedTime>
let http: Awaited<ReturnType<typeof driverPhone>>['http']

beforeEach(async () => {
  http = (await driverPhone(carrier)).http
  signIn(carrier.driver('Dale'))
  time = steppedTime('2026-03-05T23:59')
  await phone.files.write(backupPath(`elogs-${getPeopleID()}-20260305.txt`), 'rows')
})

// An empty object counts as success too. An answer that says FAIL or isn't JSON leaves the day
// unsent, so that a later round can try again.
test.each([
  { answer: '{}', isKept: true },
  { answer: '{"RESULT":"SUCCESS"}', isKept: true },
  { answer: '{"RESULT":"FAIL"}', isKept: false },
  { answer: '<html>', isKept: false },
])('the server keeps the log when it answers $answer: $isKept', async ({ answer, isKept }) => {
  // The clock moves on while the server answers, so the expected time has to be read before the
  // upload.
  const begun = Date.now()
  const asked: string[] = []
  http.server = async (url) => {
    asked.push(url)
    // Past midnight: the day that begins has sent nothing yet.
    time.sleeps(90 * SECOND)
    return answer
  }
  await uploadELOGBackupFile(todayMidnight())
  expect(asked).toEqual([getBackupAPI()])
  expect(configNumber('SENT_ELOG_BACKUP_FILE_TIME')).toBe(isKept ? begun : 0)
})

test('a server that never answers keeps nobody at the login', async () => {
  await phone.files.write(`storage/memsnap-${getPeopleID()}.txt`, '{}')
  http.server = () => new Promise(() => undefined)
  let isOver = false
  void uploadMemSnapBackupFile().then(() => {
    isOver = true
  })
  // The wait ends after 10 s: at 9 s the caller is still held, at 11 s it has gone on without an
  // answer.
  await time.passes(9 * SECOND)
  expect(isOver).toBe(false)
  await time.passes(2 * SECOND)
  expect(isOver).toBe(true)
})
