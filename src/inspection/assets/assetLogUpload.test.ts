import { beforeEach, expect, test } from 'vitest'
import { office } from '../../../sim/office.ts'
import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { SECOND } from '../../core/text/units.ts'
import { uploadSignature } from '../signature/signatureUpload.ts'
import { uploadAssetLog } from './assetLogUpload.ts'

const MAINTENANCE = 7
let day: Awaited<ReturnType<typeof office>>

beforeEach(async () => {
  day = await office()
})

const stores = (logtime: number, row: Record<string, string | number> = {}) => {
  const given = { peopleid: getPeopleID(), assetid: 41, type: MAINTENANCE, logtime, ...row }
  const places = Object.keys(given).map(() => '?')
  return db.write(`INSERT INTO assetlog (${Object.keys(given)}) VALUES (${places})`, Object.values(given))
}
const signs = (pictime: number | null) =>
  db.write('INSERT INTO signature (sigtype, pictime, peopleid) VALUES (3, ?, ?)', [pictime, getPeopleID()])
const waiting = async () =>
  (await db.read<{ logtime: number }>('SELECT logtime FROM assetlog ORDER BY rowid')).map(
    ({ logtime }) => logtime,
  )
const sends = () => Promise.all([uploadAssetLog(), day.time.passes(5 * SECOND)])

test('a repair waits for its own signature, and for nobody else’s', async () => {
  await signs(null)
  await signs(500)
  await stores(1, { dvirsigtime: 500, pictureid: 0 })
  await stores(2, { dvirsigtime: 600, pictureid: 0 })
  await stores(3, { dvirsigtime: 500, pictureid: '' })
  await stores(4, { peopleid: 1 })
  await sends()
  expect(await waiting()).toEqual([1, 4])

  await db.write('UPDATE assetlog SET pictureid = 77')
  await sends()
  expect(await waiting()).toEqual([4])
})

test('an inspection that is stored after the carrier has taken its signature names it', async () => {
  await signs(500)
  await Promise.all([uploadSignature(), day.time.passes(5 * SECOND)])
  await stores(1, { dvirsigtime: 500, pictureid: '' })
  await sends()
  const { vehicleRecords, signatures } = day.carrier.holdings.received
  expect(vehicleRecords).toMatchObject([{ LOGTIME: 1, PICTUREID: signatures[0].id }])
})

test('a record that changes on its way goes again as it is now', async () => {
  await stores(1)
  const { server } = day.phone.http
  day.phone.http.server = async (url, body) => {
    await db.write('UPDATE assetlog SET pictureid = 77')
    return server(url, body)
  }
  await sends()
  expect(await waiting()).toEqual([1])
  day.phone.http.server = server
  await sends()
  expect(await waiting()).toEqual([])
  expect(day.carrier.holdings.received.vehicleRecords).toMatchObject([{ LOGTIME: 1, PICTUREID: 77 }])
})

test('the dashboard’s odometer reaches the carrier with the truck that it names', async () => {
  const insert = 'INSERT INTO initodometer VALUES (?, 0, ?, ?, ?)'
  await db.write(insert, [getPeopleID(), 100000000, 5, 5])
  await db.write(insert, [getPeopleID(), 41, 300_000, 120_000])
  await sends()
  expect(day.carrier.holdings.assets.find(({ ID }) => ID === 41)).toMatchObject({
    DOD: 300_000,
    EOD: 120_000,
  })
  expect(await db.read('SELECT tractorid FROM initodometer')).toEqual([{ tractorid: 100000000 }])
})
