import { beforeEach, expect, test } from 'vitest'
import { office } from '../../../sim/office.ts'
import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { phone } from '../../platform/phone.ts'
import { pictureIDOf, uploadSignature } from './signatureUpload.ts'

let day: Awaited<ReturnType<typeof office>>

beforeEach(async () => {
  day = await office()
})

/** With a file of its own, unless `filepath` says otherwise. */
async function signs(timesigned: number, row: Record<string, string | number | null> = {}): Promise<void> {
  const filepath = `cache/tempfiles/${timesigned}.png` as const
  if (row.filepath === undefined) await phone.files.write(filepath, 'ink')
  const given = { peopleid: getPeopleID(), sigtype: 0, timesigned, filepath, ...row }
  const places = Object.keys(given).map(() => '?')
  await db.write(`INSERT INTO signature (${Object.keys(given)}) VALUES (${places})`, Object.values(given))
}
const takesPicture = (pictime: number | null) =>
  db.write("INSERT INTO picture (pictime, mainpicuploaded) VALUES (?, 'N')", [pictime])
const sends = (wait = 11 * SECOND) => Promise.all([uploadSignature(), day.time.passes(wait)])
const waiting = async () =>
  (await db.read<{ timesigned: number }>('SELECT timesigned FROM signature ORDER BY timesigned')).map(
    ({ timesigned }) => timesigned,
  )
const files = async () => {
  const found = await phone.files.list('cache/tempfiles')
  return found.ok ? found.value.map(({ name }) => name) : found.why
}

test('a signature waits for its own photo, for no other, and for a stop that the carrier doesn’t know', async () => {
  await takesPicture(50)
  await takesPicture(null)
  await signs(1)
  await signs(2, { sigtype: 1, pictime: 50 })
  await signs(3, { sigtype: 3, pictime: 60 })
  await signs(4, { sigtype: 1, pictime: 70 })
  await signs(5, { routedetailid: 100_000_001 })
  await db.write("INSERT INTO unscheduledstop (fld2, type) VALUES ('100000001', 'N')")
  await sends()
  expect(await waiting()).toEqual([2, 5])
  expect(await files()).toEqual(['2.png', '5.png'])
})

test('hours without a network: the first answer takes no other signature with it', async () => {
  for (const hour of [1, 2, 3]) await signs(Date.now() - hour * 60 * MINUTE)
  const [, , last] = await waiting()
  const { server } = day.phone.http
  day.phone.http.server = (url, body) =>
    (body as { TIMESIGNED?: string }).TIMESIGNED === String(last) ? server(url, body) : undefined
  await sends()
  expect(await waiting()).toHaveLength(2)
  for (const says of ['{"KEYSTATUS":"FAIL"}', '{}']) {
    day.phone.http.server = () => says
    await sends()
    expect(await waiting()).toHaveLength(2)
  }
  day.phone.http.server = server
  await sends()
  expect(await waiting()).toEqual([])
  expect(day.carrier.holdings.received.signatures).toHaveLength(3)
})

test('what changes on its way goes again, with its file', async () => {
  await signs(1, { stopnotes: 'early' })
  const { server } = day.phone.http
  day.phone.http.server = async (url, body) => {
    await db.write("UPDATE signature SET stopnotes = 'late'")
    return server(url, body)
  }
  await sends()
  expect([await waiting(), await files()]).toEqual([[1], ['1.png']])
  day.phone.http.server = server
  await sends()
  expect([await waiting(), await files()]).toEqual([[], []])
  expect(day.carrier.holdings.received.signatures).toMatchObject([{ STOPNOTES: 'late', size: 3 }])
})

test('a delivery that nobody signed, or whose signature is lost, still tells what was paid', async () => {
  await signs(1, { filepath: null, amountpaid: 'cash', checknum: 'A1' })
  await signs(2, { filepath: 'cache/tempfiles/lost.png', amountpaid: '12.5' })
  await signs(3, { filepath: 'cache/tempfiles/lost.png', sigtype: 2 })
  await sends()
  await sends()
  expect(await waiting()).toEqual([])
  expect(day.carrier.holdings.received.signatures).toMatchObject([
    { SIGNATURE_PRESENT: 'N', AMOUNTPAID: '0', CHECKNUM: 'A1' },
    { SIGNATURE_PRESENT: 'N', AMOUNTPAID: '12.5' },
  ])
})

test('a vehicle’s record takes the carrier’s id of its own signature only', async () => {
  await db.write('INSERT INTO assetlog (dvirsigtime, pictureid) VALUES (60, 0), (70, 0)')
  await signs(1, { sigtype: 3, pictime: 60 })
  await signs(2, { sigtype: 2 })
  await sends()
  const [signed] = day.carrier.holdings.received.signatures
  const pictures = await db.read('SELECT pictureid FROM assetlog')
  expect(pictures).toEqual([{ pictureid: signed.id }, { pictureid: 0 }])
  expect([60, 70].map(pictureIDOf)).toEqual([String(signed.id), ''])
})
