/*
 * Checks how the phone's own ids are given out, held back and replaced by the carrier's. Before
 * each test the database gets one stop made on the phone and two arrivals, at the carrier's stop
 * 812 and at that new stop. Most tests read the arrivals and pass them through `sendable`, which
 * also replaces ids in the tables, so it matters when the rows were read.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import '../../../sim/queues.ts'
import { openCarrier } from '../../../sim/carrier/carrier.ts'
import { driverPhone } from '../../../sim/carrier/driverPhone.ts'
import { steppedTime } from '../../../sim/time.ts'
import { db } from '../../config/db.ts'
import { MINUTE } from '../../core/text/units.ts'
import { refused } from '../../platform/tried.ts'
import type { SendarrivalRow } from '../../records/rows/route/sendarrival.ts'
import { newLocalID, noteRefusal, sendable, storeCarriersID } from './localIDs.ts'

const [MADE, ANOTHER] = [100000006, 100000007]

const makeStop = (id: number) =>
  db.write("INSERT INTO unscheduledstop (type, stoptime, fld2) VALUES ('N', 7, ?)", [id])
const arriveAt = (id: number) => db.write('INSERT INTO sendarrival (routdetailid) VALUES (?)', [id])
/**
 * Taking the stop out of the waiting ones and storing its new id happen in one transaction, as
 * `storeCarriersID` asks.
 */
const carrierNames = (id: number, own: number) =>
  db.transact([
    { sql: 'DELETE FROM unscheduledstop WHERE fld2 = ?', values: [id] },
    ...storeCarriersID(id, own),
  ])
const arrivals = () => db.read<SendarrivalRow>('SELECT * FROM sendarrival ORDER BY id')
const told = async (rows: SendarrivalRow[]) =>
  (await sendable(rows, ({ routdetailid }) => [routdetailid])).map(({ routdetailid }) => routdetailid)

beforeEach(async () => {
  await driverPhone(openCarrier())
  await makeStop(MADE)
  await arriveAt(812)
  await arriveAt(MADE)
})

test('an arrival at a stop that the carrier names in that moment goes by the carrier’s id', async () => {
  expect(await told(await arrivals())).toEqual([812])
  const readBefore = await arrivals()
  await carrierNames(MADE, 301)
  // These rows still hold 100000006, which is in `ownids` by now, so `idsUnderWay` keeps them
  // back.
  expect(await told(readBefore)).toEqual([812])
  expect(await told(await arrivals())).toEqual([812, 301])
})

test('a page that still knew the stop by the phone’s id sends nothing under it', async () => {
  await carrierNames(MADE, 301)
  await arriveAt(MADE)
  // The late row was read as 100000006 and is held back, but the same call replaces that id in the
  // table. The next read finds 301 twice.
  expect(await told(await arrivals())).toEqual([812, 301])
  expect(await told(await arrivals())).toEqual([812, 301, 301])
})

test('a colleague’s phone gives no id that this one has given', async () => {
  const time = steppedTime('2026-06-10T09:00')
  const own = [await newLocalID(), await newLocalID()]
  time.sleeps(MINUTE)
  await driverPhone(openCarrier())
  // Ids follow the clock: a minute later the other phone starts at least 60 higher, above both.
  expect(own).not.toContain(await newLocalID())
})

test('what belongs to no stop never waits for one', async () => {
  // The carrier has refused a break: it has no id from there.
  await db.write("INSERT INTO unscheduledstop (type, stoptime) VALUES ('N', 7)")
  await db.write('INSERT INTO sendarrival (routdetailid) VALUES (NULL)')
  // `WAITING` skips stops whose `fld2` is null. Otherwise null would count as an id under way, and
  // this arrival would stay back.
  expect(await told(await arrivals())).toEqual([812, null])
})

test('while the phone’s store can’t be read, nothing that was made here is told', async () => {
  await makeStop(ANOTHER)
  noteRefusal(ANOTHER)
  await arriveAt(ANOTHER)
  const rows = await arrivals()
  expect(await told(rows)).toEqual([812, ANOTHER])
  const failing = vi.spyOn(db, 'transact').mockResolvedValue(refused('failed', 'database is locked'))
  // Without the database nobody knows which ids were replaced, so even the refused one, sendable a
  // moment ago, is held back.
  expect(await told(rows)).toEqual([812])
  failing.mockRestore()
  expect(await told(rows)).toEqual([812, ANOTHER])
})
