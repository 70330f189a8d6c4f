/*
 * Checks files and the database `log` in a real browser when pages crash, tabs compete, workers
 * end, files are damaged or storage runs full. Most steps go through `sql`, which opens the
 * database in the given page and returns either rows or the reason for a refusal, so a test
 * compares both in the same way. What was answered before the trouble must be found again after
 * it, often from another page.
 */
import { expect, type Page, test } from '@playwright/test'
import { openPhone } from '../../../../tests/app.ts'
import { damageDatabase, filesOf, startOfPage } from '../../../../tests/damage.ts'
import type { SqlValue } from '../../storage/database.ts'
import { FILE_CASES } from '../../testing/files.cases.ts'

/** Runs statements one after the other, and tells what the last one found. */
const sql = (page: Page, ...statements: [sql: string, ...values: SqlValue[]][]) =>
  page.evaluate(async (statements) => {
    const database = await phone.databases.open('log')
    if (!database.ok) return database.why
    // The statements are sent without waiting for one another, each as its own transaction. Only
    // the last answer is returned, so a failure of an earlier one shows only through its effect on
    // that.
    const answers = statements.map(([sql, ...values]) => database.value.transact([{ sql, values }]))
    const last = (await Promise.all(answers)).at(-1)!
    return last.ok ? last.value[0].rows : last.why
  }, statements)

test.beforeEach(({ page }) => openPhone(page))

test('files keep what every phone promises', async ({ page }) => {
  const results = await page.evaluate(async () => {
    // Functions can't be passed into the page, so the cases are loaded there as well, and only
    // their results come back.
    const cases: typeof import('../../testing/files.cases.ts') = await import(
      '/src/platform/testing/files.cases.ts' as string
    )
    const results: unknown[] = []
    for (const { run } of cases.FILE_CASES) {
      // Gives the case an empty folder. In the first round there may be none to remove, and that
      // refusal is ignored.
      await phone.files.remove('storage/case')
      await phone.files.makeFolder('storage/case')
      results.push(await run(phone.files))
    }
    return results
  })
  // Results are paired with what the case does, so a mismatch names the case.
  expect(FILE_CASES.map(({ does }, index) => [does, results[index]])).toEqual(
    FILE_CASES.map(({ does, gives }) => [does, gives]),
  )
})

test('what the database has answered is there after the page was killed, and nobody finds it locked', async ({
  page,
  context,
}) => {
  await sql(page, ['CREATE TABLE duty (at, status)'])
  for (let round = 1; round <= 5; round++) {
    const victim = round === 1 ? page : await context.newPage()
    if (round > 1) await openPhone(victim)
    // This insert is answered before the crash, so it must last. Round 3 finds the rows 1 and 2 of
    // the killed pages and its own: three.
    const rows = await sql(victim, ['INSERT INTO duty VALUES (?, 2)', round], ['SELECT at FROM duty'])
    expect(rows).toHaveLength(round)
    // The page is killed during this write: it may be lost, but must do no harm.
    await victim.evaluate(async () => {
      const database = await phone.databases.open('log')
      // Not awaited, so `evaluate` returns while the 500 updates are still under way.
      if (database.ok)
        database.value.transact(Array(500).fill({ sql: 'UPDATE duty SET status = status + 1' }))
    })
    // Listens before the crash is ordered, or the event could be missed.
    const crashed = victim.waitForEvent('crash')
    const devtools = await context.newCDPSession(victim)
    // The order may end in an error, because the page that should answer it is gone.
    devtools.send('Page.crash').catch(() => undefined)
    await crashed
  }
  const survivor = await context.newPage()
  await openPhone(survivor)
  expect(await sql(survivor, ['SELECT at FROM duty'])).toHaveLength(5)
  expect(await sql(survivor, ['PRAGMA integrity_check'])).toEqual([{ integrity_check: 'ok' }])
})

test('a second tab gets the database when the first one is closed, and is told when it is not', async ({
  page,
  context,
}) => {
  test.slow()
  await sql(page, ['CREATE TABLE duty (at)'], ['INSERT INTO duty VALUES (7)'])
  const second = await context.newPage()
  await openPhone(second)
  expect(await sql(second, ['SELECT * FROM duty'])).toBe('in use')

  // Asked while the first tab still holds the database, and not awaited: the answer must come once
  // that tab is closed.
  const waiting = sql(second, ['SELECT * FROM duty'])
  await second.waitForTimeout(1000)
  await page.close()
  expect(await waiting).toEqual([{ at: 7 }])
})

test('a database goes on in a new worker when the browser ends its own', async ({ page }) => {
  // Only workers made after this replacement hear the event, so it comes before the first
  // statement.
  await page.evaluate(() => {
    const start = Worker
    globalThis.Worker = class extends start {
      constructor(...how: ConstructorParameters<typeof Worker>) {
        super(...how)
        addEventListener('end of workers', () => this.terminate())
      }
    }
  })
  await sql(page, ['CREATE TABLE duty AS SELECT 7 AS at'])
  // The recursion has no end condition and `max` needs its last row, so the statement can't be
  // answered before its worker ends.
  const endless = 'WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n) SELECT max(i) FROM n'
  const unanswered = sql(page, [endless])
  await page.evaluate(() => dispatchEvent(new Event('end of workers')))
  expect(await unanswered).toBe('failed')
  expect(await sql(page, ['SELECT * FROM duty'])).toEqual([{ at: 7 }])
})

for (const { part, at } of [
  { part: "the library's mark", at: 0 },
  { part: 'the first page', at: 4096 },
  { part: 'the page of a table', at: startOfPage(2) },
]) {
  test(`a database whose files have lost ${part} is told and can be set aside, and nothing of it is deleted`, async ({
    page,
    context,
  }) => {
    // The checkpoint moves the write-ahead log into the database file and empties it. Otherwise
    // the log could still hold a sound copy of the damaged page.
    await sql(page, ['CREATE TABLE duty AS SELECT 7 AS at'], ['PRAGMA wal_checkpoint(truncate)'])
    const left = await damageDatabase(page, 'log', at)
    expect(await sql(page, ['SELECT * FROM duty'])).toBe('failed')
    // The failed opening must not have changed the damaged files, nor may the new database do so
    // below.
    expect(await filesOf(page, 'log')).toEqual(left)

    await page.evaluate(() => phone.databases.setAside('log'))
    await openPhone(page)
    expect(await sql(page, ['CREATE TABLE duty (at)'], ['SELECT * FROM duty'])).toEqual([])
    expect(await filesOf(page, 'log')).toEqual(left)

    // The driver begins a new database in two windows.
    const second = await context.newPage()
    await openPhone(second)
    for (const window of [second, page]) await window.evaluate(() => phone.databases.setAside('log'))
    await openPhone(page)
    // An empty result, not a failure, shows that the table made above is still there: setting
    // aside from two windows has not displaced the new, sound database.
    expect(await sql(page, ['SELECT * FROM duty'])).toEqual([])
  })
}

test('a full phone says so and keeps what it has', async ({ page, context }) => {
  await sql(page, ['CREATE TABLE duty AS SELECT 7 AS at'])
  await page.evaluate(() => phone.files.write('storage/log.txt', 'off duty'))
  const devtools = await context.newCDPSession(page)
  const origin = new URL(page.url()).origin
  // The 9,000,000 characters below can't fit into this quota, whichever of the three calls comes
  // first.
  await devtools.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 5_000_000 })

  const told = await page.evaluate(async () => {
    const database = await phone.databases.open('log')
    const text = 'x'.repeat(9_000_000)
    const insert = { sql: 'INSERT INTO duty VALUES (?)', values: [text] }
    return Promise.all([
      database.ok && database.value.transact([insert]),
      phone.files.write('storage/log.txt', text),
      phone.files.append('storage/log.txt', text),
    ])
  })
  const inFull = { ok: false, why: 'full' }
  // The database tells the lack of space only in its detail, while both file calls give it as the
  // reason.
  expect(told).toMatchObject([{ why: 'failed', detail: expect.stringContaining('write') }, inFull, inFull])
  expect(await sql(page, ['SELECT at FROM duty'])).toEqual([{ at: 7 }])
  // The failed write never reached its place, and the failed append must leave no part of its text
  // behind.
  expect(await page.evaluate(() => phone.files.readText('storage/log.txt'))).toMatchObject({
    value: 'off duty',
  })
})
