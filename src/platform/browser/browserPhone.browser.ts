import { expect, type Page, test } from '@playwright/test'
import type { SqlValue } from '../database.ts'
import { FILE_CASES } from '../files.cases.ts'

const open = async (page: Page) => {
  await page.goto('/src/platform/browser/phoneAlone.html')
  await page.waitForFunction(() => globalThis.phone)
}

/** Runs statements one after the other, and tells what the last one found. */
const sql = (page: Page, ...statements: [sql: string, ...values: SqlValue[]][]) =>
  page.evaluate(async (statements) => {
    const database = await phone.databases.open('log')
    if (!database.ok) return database.why
    const answers = statements.map(([sql, ...values]) => database.value.transact([{ sql, values }]))
    const last = (await Promise.all(answers)).at(-1)!
    return last.ok ? last.value[0].rows : last.why
  }, statements)

test.beforeEach(({ page }) => open(page))

test('files keep what every phone promises', async ({ page }) => {
  const results = await page.evaluate(async () => {
    const cases: typeof import('../files.cases.ts') = await import('/src/platform/files.cases.ts' as string)
    const results: unknown[] = []
    for (const { run } of cases.FILE_CASES) {
      await phone.files.remove('storage/case')
      await phone.files.makeFolder('storage/case')
      results.push(await run(phone.files))
    }
    return results
  })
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
    if (round > 1) await open(victim)
    const rows = await sql(victim, ['INSERT INTO duty VALUES (?, 2)', round], ['SELECT at FROM duty'])
    expect(rows).toHaveLength(round)
    // Left unanswered on purpose: it may be lost, but must do no harm.
    await victim.evaluate(async () => {
      const database = await phone.databases.open('log')
      if (database.ok)
        database.value.transact(Array(500).fill({ sql: 'UPDATE duty SET status = status + 1' }))
    })
    const crashed = victim.waitForEvent('crash')
    const devtools = await context.newCDPSession(victim)
    devtools.send('Page.crash').catch(() => undefined)
    await crashed
  }
  const survivor = await context.newPage()
  await open(survivor)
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
  await open(second)
  expect(await sql(second, ['SELECT * FROM duty'])).toBe('failed')

  const waiting = sql(second, ['SELECT * FROM duty'])
  await second.waitForTimeout(1000)
  await page.close()
  expect(await waiting).toEqual([{ at: 7 }])
})

test('secrets outlive the page, and lie nowhere in the clear', async ({ page }) => {
  await page.evaluate(() => phone.secrets.set('user key', 'k3wT9xQa'))
  await page.reload()
  await page.waitForFunction(() => globalThis.phone)
  expect(await page.evaluate(() => phone.secrets.get('user key'))).toBe('k3wT9xQa')

  const stored = await page.evaluate(async () => {
    const drawer: typeof import('./localStore.ts') = await import(
      '/src/platform/browser/localStore.ts' as string
    )
    const all = await drawer.inDrawer('secrets', 'readonly', (store) => store.getAll())
    return all.map((one) => (one instanceof CryptoKey ? one.extractable : new TextDecoder().decode(one.text)))
  })
  expect(stored).toEqual([false, expect.not.stringContaining('k3wT9xQa')])

  await page.evaluate(() => phone.secrets.remove('user key'))
  expect(await page.evaluate(() => phone.secrets.get('user key'))).toBeUndefined()
})
