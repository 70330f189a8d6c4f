/*
 * Tests the transaction runner on a real SQLite in memory. The wasm module is loaded once, while
 * each test gets a new database and a new runner. `rows` runs a single statement and throws if it
 * fails, so a broken set-up can't pass unnoticed; tests call `run` directly where the outcome
 * itself matters.
 */
import startSqlite from '@sqlite.org/sqlite-wasm'
import { beforeEach, expect, test } from 'vitest'
import type { Statement } from '../storage/database.ts'
import { type RunTransaction, sqlEngine } from './engine.ts'

const sqlite = await startSqlite()
let run: RunTransaction

beforeEach(() => {
  run = sqlEngine(sqlite, new sqlite.oo1.DB(':memory:'))
  // `note` has no type, so SQLite converts nothing in it: '007' stays a text.
  rows('CREATE TABLE stop (id INTEGER PRIMARY KEY AUTOINCREMENT, place TEXT UNIQUE, note)')
})

function rows(sql: string, values?: Statement['values']) {
  const result = run([{ sql, values }])
  if (!result.ok) throw new Error(result.detail)
  return result.value[0].rows
}

test('what is stored comes back as it was: large numbers, texts that look like numbers, any character', () => {
  // The first number needs more than 32 bits, and the zero byte would end the text early if its
  // length weren't read.
  const values = [1_772_953_200_123, -0.1, '007', 'Montréal\0🚚', '', null]
  for (const note of values) rows('INSERT INTO stop (note) VALUES (?)', [note])
  expect(rows('SELECT note FROM stop ORDER BY id').map((row) => row.note)).toEqual(values)
})

test('a change tells how many rows it met; a read met none', () => {
  const insert = { sql: 'INSERT INTO stop (place) VALUES (?), (?)', values: ['Laredo', 'Cotulla'] }
  // The read stands after a write, as SQLite's count of the latest changes would still be 2 there.
  const result = run([insert, { sql: 'SELECT * FROM stop' }, { sql: 'DELETE FROM stop' }])
  expect(result).toMatchObject({
    ok: true,
    value: [{ rowsAffected: 2 }, { rowsAffected: 0, rows: { length: 2 } }, { rowsAffected: 2 }],
  })
})

test.each<{ fault: string; statement: Statement; detail: RegExp }>([
  { fault: 'no such column', statement: { sql: 'SELECT town FROM stop' }, detail: /no such column: town/ },
  { fault: 'a broken rule', statement: { sql: "INSERT INTO stop VALUES (1, 'x', 0)" }, detail: /UNIQUE/ },
  { fault: 'a value too few', statement: { sql: 'SELECT ?, ?', values: [1] }, detail: /1 values for 2/ },
  { fault: 'two in one text', statement: { sql: 'DELETE FROM stop; SELECT 1' }, detail: /More than one/ },
])('a transaction with $fault leaves nothing behind, and the next one runs', ({ statement, detail }) => {
  const insert = { sql: 'INSERT INTO stop (place) VALUES (?)', values: ['Laredo'] }
  // The first insert has succeeded by the time the middle statement fails, so the empty table
  // below proves the rollback. For the broken rule, that insert has already taken id 1.
  const result = run([insert, statement, insert])
  expect(result).toEqual({ ok: false, why: 'failed', detail: expect.stringMatching(detail) })
  expect(rows('SELECT * FROM stop')).toEqual([])
})

test('a test that finds a row gives up the whole transaction', () => {
  const insert = { sql: 'INSERT INTO stop (place) VALUES (?)', values: ['Laredo'] }
  const lock = { sql: "SELECT 1 FROM stop WHERE place = 'locked'", refuseWhenFound: true } as const
  expect(run([insert, lock])).toMatchObject({ ok: true })
  rows("INSERT INTO stop (place) VALUES ('locked')")
  // The DELETE has run before the second statement finds its row, so both places must come back.
  expect(run([{ sql: 'DELETE FROM stop' }, { sql: 'SELECT 1', refuseWhenFound: true }])).toMatchObject({
    why: 'refused',
  })
  expect(rows('SELECT place FROM stop')).toEqual([{ place: 'Laredo' }, { place: 'locked' }])
})

test('a table that grows a column shows it to a statement that ran before', () => {
  rows("INSERT INTO stop (place) VALUES ('Laredo')")
  expect(rows('SELECT * FROM stop')).toEqual([{ id: 1, place: 'Laredo', note: null }])
  rows('ALTER TABLE stop ADD COLUMN state DEFAULT 7')
  // The same text again, so the runner reuses its prepared statement and must notice the fourth
  // column.
  expect(rows('SELECT * FROM stop')).toEqual([{ id: 1, place: 'Laredo', note: null, state: 7 }])
})
