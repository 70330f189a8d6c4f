/*
 * Checks how `db` reports trouble: as a result that the caller can look at, and as a malfunction
 * once writes have failed for more than two minutes. Before each test the records are reset and a
 * new simulated phone gets an open database with the one table `stop`, so no failure carries over.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { simulatedPhone } from '../../sim/phone/simulatedPhone.ts'
import { steppedTime } from '../../sim/time.ts'
import { resetRecords } from '../core/record.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { phone, usePhone } from '../platform/phone.ts'
import { done, refused } from '../platform/tried.ts'
import { malfunctions } from '../records/engine/malfunctions.ts'
import { databaseKeepsFailing, db, openKVDDatabase } from './db.ts'

beforeEach(async () => {
  resetRecords()
  usePhone(simulatedPhone())
  await openKVDDatabase()
  await db.write('CREATE TABLE stop (place, at)')
})

test('an empty table is not an unreadable one', async () => {
  expect(await db.tryRead('SELECT * FROM stop')).toEqual({ ok: true, value: [] })
  expect(await db.tryRead('SELECT * FROM stops')).toMatchObject({ ok: false, why: 'failed' })
  // `read` turns a failure into an empty list. Who must tell the two apart needs `tryRead`.
  expect(await db.read('SELECT * FROM stops')).toEqual([])
})

test('of many rows, none is stored when one is refused', async () => {
  await db.write('CREATE UNIQUE INDEX onePlace ON stop (place)')
  // The third row repeats the first and breaks the unique index, which undoes the two rows before
  // it as well.
  const stored = await db.writeAll('INSERT INTO stop (place) VALUES (?)', [
    ['Laredo'],
    ['Cotulla'],
    ['Laredo'],
  ])
  expect(stored.ok).toBe(false)
  expect(await db.read('SELECT * FROM stop')).toEqual([])
})

test('a statement that runs but is not committed has failed', async () => {
  await db.write('PRAGMA foreign_keys = ON')
  await db.write('CREATE TABLE route (id PRIMARY KEY)')
  await db.write('CREATE TABLE leg (route REFERENCES route DEFERRABLE INITIALLY DEFERRED)')
  expect(await db.write('INSERT INTO leg VALUES (7)')).toMatchObject({ ok: false })
})

test('a transaction that cannot begin counts as a failure', async () => {
  phone.databases.open = async () => done({ transact: async () => refused('failed', 'database is locked') })
  // Opens again, as `db` still holds the working database from `beforeEach`.
  await openKVDDatabase()
  await db.write('DELETE FROM stop')
  expect(malfunctions.unableToRecordData).toBeGreaterThan(0)
})

test('a database that takes nothing for two minutes is a malfunction; only a write ends it', async () => {
  const time = steppedTime()
  const told = vi.fn()
  const stop = databaseKeepsFailing.on(told)
  const fail = () => db.write('INSERT INTO nowhere VALUES (1)')

  await fail()
  // The first failure starts the span. After exactly two minutes nothing is told yet; it takes one
  // second more.
  await time.passes(2 * MINUTE)
  await fail()
  expect(told).not.toHaveBeenCalled()
  await time.passes(SECOND)
  // A read that succeeds in between doesn't end the span. The two failures after it tell of the
  // malfunction once, not twice.
  await db.read('SELECT * FROM stop')
  await fail()
  await fail()
  expect(told).toHaveBeenCalledTimes(1)

  await db.write("INSERT INTO stop VALUES ('Laredo', 7)")
  expect(malfunctions.unableToRecordData).toBe(0)
  // The successful write has set the span back, so this failure starts a new one and tells
  // nothing.
  await fail()
  expect(told).toHaveBeenCalledTimes(1)
  stop()
})
