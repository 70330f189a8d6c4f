/*
 * Checks the upload of device log files against a simulated carrier: which ones leave the phone,
 * how often each is sent and how many go in one call. `logsOnPhone` prepares the folder, and
 * `left` reads what remains.
 */
import { expect, test } from 'vitest'
import { office } from '../../../sim/office.ts'
import { getBackupFileList } from '../../backup/folder/backupFolder.ts'
import { beginDiagnosticFile } from '../../core/deviceLog.ts'
import { sendStoredLiveDiags } from './diagnosticFiles.ts'

const left = async () => (await getBackupFileList('DiagnosticLive-')).sort()
const named = (...numbers: number[]) => numbers.map((number) => `DiagnosticLive-${number}.txt`)

async function logsOnPhone(...numbers: number[]) {
  const day = await office()
  // Makes 5 the number of the open log, which is the one that must not be sent.
  await beginDiagnosticFile(5)
  for (const name of await left()) await day.phone.files.remove(`storage/hosbackupdata/${name}`)
  for (const name of named(...numbers)) await day.phone.files.write(`storage/hosbackupdata/${name}`, 'a line')
  return day
}

test('finished files go, each once, and the one that grows stays', async () => {
  const { carrier } = await logsOnPhone(3, 4, 5)
  // The second call finds the names that the first has noted as under way and skips them.
  await Promise.all([sendStoredLiveDiags(), sendStoredLiveDiags()])
  expect(await left()).toEqual(named(5))
  expect(carrier.holdings.received.phoneLogs).toMatchObject([
    { DIAG_FILE: 'DiagnosticLive-3.txt', timesSent: 1, size: 6 },
    { DIAG_FILE: 'DiagnosticLive-4.txt', timesSent: 1 },
  ])
})

test('a file stays that the server does not name, and many go a few at a time', async () => {
  const { phone } = await logsOnPhone(0, 1, 2, 3)
  const carrier = phone.http.server
  // A success that names another file must not delete anything.
  phone.http.server = () => '{"RESULT":"SUCCESS","DIAG_FILE":"DiagnosticLive-9.txt"}'
  await sendStoredLiveDiags()
  expect(await left()).toEqual(named(0, 1, 2, 3))

  phone.http.server = carrier
  await sendStoredLiveDiags()
  // Three go in one call, so the fourth of the files waits for the next.
  expect(await left()).toEqual(named(3))
})
