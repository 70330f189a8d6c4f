/*
 * Checks the support's orders from end to end: a test places an order on a simulated server, lets
 * the phone fetch it with its job list, and then looks at the database, the files, the records or
 * what the server received. Orders run without anyone waiting for their result, so each fetch is
 * followed by a pause until all work has settled. Refused or repeated orders are covered too,
 * since these must leave rows and records as they were.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { getBackupFileList } from '../../backup/folder/backupFolder.ts'
import { db } from '../../config/db.ts'
import { MINUTE } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { AUDIT_NOTE } from '../../elog/events/eldEvents.ts'
import { getJobs, WHOLE_LIST } from '../../jobs/sync/getJobs.ts'
import { officeMessages } from '../../records/carrier/officeMessages.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { DRIVING } from '../../records/log/elogRow.ts'
import { setGpsPoints } from '../../records/route/gpsList.ts'

/** The support of a carrier whose driver is at work. */
async function support() {
  const day = await simulatedDay()
  const { holdings } = day.server
  const [driver] = holdings.drivers
  holdings.devices[driver.id] = { details: '', isSignedIn: true }
  // The fetch only hands the orders over. Without settling, a test would look before they have
  // done their work.
  const arrives = async () => {
    await getJobs(WHOLE_LIST)
    await day.time.settled()
  }
  return {
    ...day,
    driverID: driver.id,
    async orders(code: number, ...told: string[]) {
      day.server.commands(code, told)
      // Taken before the phone fetches, so that `comesAgain` can offer the very same messages,
      // with the same `MessageID`. A newly made order would count as a new one.
      const sent = holdings.commands[driver.id]
      await arrives()
      return {
        async comesAgain() {
          holdings.commands[driver.id] = sent
          await arrives()
        },
      }
    },
    arrives,
  }
}

const notes = async () =>
  (
    await db.read<{ msg: string }>(
      "SELECT msg FROM eventlog WHERE eventtype = ? AND msg LIKE 'Remove%' OR msg LIKE 'Support%' ORDER BY rectime",
      [AUDIT_NOTE],
    )
  ).map(({ msg }) => msg)

test('a stuck row is deleted once, and not the next one that gets its number', async () => {
  const { orders } = await support()
  await db.write('INSERT INTO clocklog (clockin) VALUES (1)')
  const order = await orders(4, '5', '1')
  // The table is empty by now, so the new row gets number 1 again. Only the remembered message
  // keeps the repeated order from deleting it.
  await db.write('INSERT INTO clocklog (clockin) VALUES (2)')
  await order.comesAgain()
  expect(await db.read('SELECT rowid, clockin FROM clocklog')).toEqual([{ rowid: 1, clockin: 2 }])
  // There is no row 77, so nothing is deleted and the note says `Failed`. The orders after it name
  // no known table, or a row that isn't all digits. They stop before the deletion and leave no
  // note at all.
  await orders(4, '5', '77')
  for (const table of ['10', '']) await orders(4, table, '1')
  await orders(4, '5', '1 OR 1')
  expect(await notes()).toEqual([
    'Removed Record number 1 from clocklog',
    'Remove Record number 77 from clocklog Failed',
  ])
})

test('log days go to the carrier again', async () => {
  const { orders, server, driverID, time } = await support()
  // Oldest first, because the order takes its two dates as the first and last day of a span.
  const days = [2, 1].map((back) => dayDelta(todayMidnight(), -back))
  // Emptied, so that whatever is found there at the end was sent after the order.
  server.holdings.logs[driverID] = []
  await orders(1, ...days.map((day) => formatDate(day, 'MM/DD/YYYY')))
  await time.passes(MINUTE)
  const sent = new Set(server.holdings.logs[driverID].map(({ STARTTIME }) => dayDelta(STARTTIME, 0)))
  // Rows of today are left out: the order doesn't ask for them, but they may be uploaded as well.
  expect([...sent].filter((day) => day < todayMidnight())).toEqual(days)
})

test("the office's version of a day waits for the driver, with the places that the phone knows", async () => {
  const { server, phone, driverID, arrives } = await support()
  const yesterday = dayDelta(todayMidnight(), -1)
  const log = server.holdings.logs[driverID]
  const driven = log.find((row) => row.STARTTIME > yesterday && row.DUTYSTATUS === DRIVING)!
  // A latitude and longitude of 0 count as no place, which makes the phone look for one of its
  // own.
  Object.assign(driven, { LAT: 0, LON: 0 })
  const point = { speed: 0, accuracy: 5, bearing: 0, src: '', country: 'US', state: 'All' } as const
  // Both points lie within the five minutes allowed. The second is one minute from the start of
  // the row and the first is four, so the row must get 38.63, -90.2.
  setGpsPoints([
    { ...point, ts: driven.STARTTIME - 4 * MINUTE, lat: 38.71, lon: -90.3 },
    { ...point, ts: driven.STARTTIME + MINUTE, lat: 38.63, lon: -90.2 },
  ])

  server.asksForChange(driven.STARTTIME, { REASON: 'Bei Überfüllung gewartet' })
  await arrives()
  const [name] = await getBackupFileList('officeelogs-')
  // After the prefix and the driver come the day, the session as any number, and the start of the
  // day in milliseconds. The day is the one before the simulated today.
  expect(name).toMatch(new RegExp(`^officeelogs-${driverID}-20260609-\\d+-${yesterday}\\.txt$`))
  const read = await phone.files.readText(`storage/hosbackupdata/${name}`)
  const rows = (read.ok ? read.value : '')
    .trim()
    .split('\n')
    .map((line) => JSON.parse(line))
  expect(rows.find(({ starttime }) => starttime === driven.STARTTIME)).toMatchObject({
    lat: 38.63,
    lon: -90.2,
    reason: 'Bei Überfüllung gewartet',
    citydist: expect.stringContaining('MO'),
  })
  expect(officeMessages.changeRequestCount).toBe(1)
})

// The office sends its version once, so a failed write must be tried again from memory. The retry
// comes after a minute; two minutes leave room for it. The request is counted only once the file
// is stored.
test('a change that comes while the phone is full waits for the driver all the same', async () => {
  const { server, phone, driverID, arrives, time } = await support()
  const { write } = phone.files
  phone.files.write = async () => ({ ok: false, why: 'full' })
  server.asksForChange(server.holdings.logs[driverID].at(-1)!.STARTTIME, { REASON: 'Waited' })
  await arrives()
  phone.files.write = write
  await time.passes(2 * MINUTE)
  expect([await getBackupFileList('officeelogs-'), officeMessages.changeRequestCount]).toMatchObject([
    { length: 1 },
    1,
  ])
})

test('the backups are set aside, and new ones begin', async () => {
  const { orders, phone } = await support()
  await phone.files.write('storage/hosbackupdata/elogs-1.txt', 'old')
  // With a folder 4 already there, the old backups are expected in folder 5.
  await phone.files.makeFolder('storage/hosbackupdata4')
  await orders(3)
  expect((await phone.files.stat('storage/hosbackupdata5/elogs-1.txt')).ok).toBe(true)
  expect(await notes()).toEqual(['Support Command to rename HOSBackup from hosbackupdata to hosbackupdata5'])
})

test.each([true, false])(
  'the tablet is paired anew, also where the file is written: %s',
  async (isWritten) => {
    const { orders, phone, server } = await support()
    const { write } = phone.files
    // Only the pairing file fails to be written; other files are stored as usual.
    phone.files.write = async (path, content) =>
      path.endsWith('tabletpair.dat') && !isWritten ? { ok: false, why: 'full' } : write(path, content)
    // This id has 11 characters, the one in the next order 12. The shorter one must leave the
    // tablet unpaired.
    await orders(8, '98CDAC5E011,42,V2,30,1184,600000')
    expect(tabletPair.assetID).toBe(0)
    await orders(8, '98CDAC5E0999,42,V2,30,1184,600000')
    expect(tabletPair).toMatchObject({ loaded: true, fobID: '98CDAC5E0999', assetID: 42, pingMinutes: 30 })
    expect(server.holdings.assets.find(({ ID }) => ID === 42)?.FI).toBe('98CDAC5E0999')
    // The file is the only difference between the two cases: the record and the server have the
    // new pairing either way.
    expect((await phone.files.stat('storage/tabletpair.dat')).ok).toBe(isWritten)
  },
)

test('the engine device is updated at once, and the driver is asked how he was served', async () => {
  const { orders } = await support()
  await orders(5)
  await orders(7, 'How did we do?|Well?')
  // An order without a text has too few fields and does nothing, so the question before it stands.
  // Of that one, only the part before the `|` is the message.
  await orders(7)
  expect(firmware.forceFWUpdate).toBe(true)
  expect(officeMessages).toMatchObject({ ratingMessage: 'How did we do?', ratingResponse: '' })
  expect(officeMessages.ratingScheduleID).toBeGreaterThan(0)
})
