/*
 * Tests how the app starts when things are in order and when they are not: in another language,
 * after a reload, with damaged browser notes, with a script that failed to load, and with a
 * damaged database. Most of them bring the app to a good state, spoil one thing from outside and
 * start it again. The two database tests differ in where the damage lies, and so in the message
 * that the driver gets.
 */
import { expect, test } from '@playwright/test'
import { openPhone, START, signIn, startApp } from './app.ts'
import { damageDatabase, filesOf, startOfPage } from './damage.ts'

test.describe('a phone in French', () => {
  test.use({ locale: 'fr-CA' })

  test('signs its driver in in French', async ({ page }) => {
    await startApp(page)
    await expect(page.getByRole('heading', { name: 'Se connecter' })).toBeVisible()
  })
})

// inApp pastes its work as source text at the end of a chain, so db in that text is the page's
// own, reached only after the databaseReady gate has opened.
test('what was stored is there after a reload', async ({ page }) => {
  // The login page shows before the log is open.
  const inApp = (work: string) =>
    page.evaluate(`import('/src/records/app/gates.ts')
      .then(({ gateOpened }) => gateOpened('databaseReady'))
      .then(() => import('/src/config/db.ts'))
      .then(({ db }) => ${work})`)

  await startApp(page)
  // A table of the test's own, so the row found after the reload can't have come from the carrier
  // or a backup.
  await inApp(`db.write("CREATE TABLE kept AS SELECT 'here' AS word")`)
  await page.reload()
  await startApp(page)
  expect(await inApp(`db.read("SELECT word FROM kept")`)).toEqual([{ word: 'here' }])
})

test('a driver stays signed in when the browser has lost or damaged its notes of the first screen', async ({
  page,
}) => {
  const whoDrives = () =>
    page.evaluate(`import('/src/config/signIn.ts').then(({ getPeopleID }) => getPeopleID())`)
  await startApp(page)
  await signIn(page)
  const dale = await whoDrives()

  // One note is removed, the other cut to its first 200 characters. Both functions run in the page
  // and can use nothing from the test around them.
  const damages = [
    () => localStorage.removeItem('signed in'),
    () => localStorage.setItem('glance', localStorage.getItem('glance')!.slice(0, 200)),
  ]
  for (const damage of damages) {
    // The notes have to be written again before the next damage; slicing a missing one would
    // throw.
    await page.waitForFunction(() => localStorage.getItem('glance'))
    await page.evaluate(damage)
    await startApp(page)
    // A trial checks that the button could be clicked, with nothing lying over it, but doesn't
    // click.
    await page.getByRole('button', { name: 'Change duty status' }).click({ trial: true })
    // No second sign-in has taken place, so the same id means that the session itself has lasted.
    expect(await whoDrives()).toBe(dale)
  }
})

test('an app that has loaded only in part says so, and loads again', async ({ page }) => {
  // Only scripts whose names begin with work- are held back. The page itself still loads and can
  // offer to try again.
  const rest = '**/work-*.js'
  await page.route(rest, (route) => route.abort())
  await page.goto('/')
  const tryAgain = page.getByRole('button', { name: 'Try again' })
  await expect(tryAgain).toBeVisible(START)
  await page.unroute(rest)
  // The wait for the load starts together with the click. Started after it, it could miss a quick
  // reload.
  await Promise.all([page.waitForEvent('load'), tryAgain.click()])
  await page.getByRole('button', { name: 'Sign in' }).click()
  await expect(page.getByText('Enter your email address.')).toBeVisible()
})

test('a driver whose database is damaged begins a new log, with what his carrier has and beside what the phone has saved', async ({
  page,
}) => {
  await startApp(page)
  await signIn(page)
  await expect(page.getByText('Restoring Log Data.')).toHaveCount(0)
  await page.evaluate(async () => {
    const { backUpLog } = await import('/src/backup/log/saveLog.ts' as string)
    await backUpLog()
  })
  // Kept for the comparison at the end: beginning a new log must leave the damaged files as they
  // were.
  const left = await damageDatabase(page, 'kavrindb', 4096)

  await page.goto('/')
  await expect(page.getByText('Your log did not open')).toBeVisible(START)
  // The new log is offered after another try has failed as well.
  await page.getByRole('button', { name: 'Try again' }).click()
  const begins = page.getByRole('button', { name: 'Begin a new log' })
  await expect(begins).toBeVisible(START)
  await page.screenshot({ path: `${process.env.RUN_FOLDER}/pages/damaged-log.png` })
  await begins.click()
  await signIn(page)

  const known = await page.evaluate(async () => {
    const { db } = await import('/src/config/db.ts' as string)
    const { listBackups } = await import('/src/backup/maintenance/restoreList.ts' as string)
    const days = await db.read('SELECT DISTINCT logdate FROM elog')
    return { days: days.length, backups: (await listBackups()).length }
  })
  // The days come from the carrier, as the new database began empty; the backups come from the
  // phone's files, written before the damage.
  expect(known.days).toBeGreaterThan(7)
  expect(known.backups).toBeGreaterThan(0)
  expect(await filesOf(page, 'kavrindb')).toEqual(left)
})

test('a driver whose log has a page that can not be read is told so, and may begin a new one', async ({
  page,
}) => {
  await startApp(page)
  await signIn(page)
  await expect(page.getByText('Restoring Log Data.')).toHaveCount(0)
  // The last writes lie elsewhere, until the database takes them in.
  await openPhone(page)
  const root = await page.evaluate(async () => {
    const log = await phone.databases.open('kavrindb')
    if (!log.ok) throw new Error(log.detail)
    // The checkpoint copies the write-ahead log into the main file and empties it. Otherwise a
    // newer copy of the page could be read from there, and the damage would go unseen.
    await log.value.transact([{ sql: 'PRAGMA wal_checkpoint(truncate)' }])
    // SQLite notes for each table the number of the page where its tree begins. startOfPage turns
    // that number into the place to damage, so that the elog table is hit and not the head of the
    // file.
    const read = await log.value.transact([{ sql: "SELECT rootpage FROM sqlite_master WHERE name = 'elog'" }])
    return read.ok ? Number(read.value[0].rows[0].rootpage) : 0
  })
  await damageDatabase(page, 'kavrindb', startOfPage(root))

  await page.goto('/')
  await expect(page.getByText('Your log is damaged')).toBeVisible(START)
  await page.getByRole('button', { name: 'Begin a new log' }).click()
  await signIn(page)
  await page.getByRole('button', { name: 'Change duty status' }).click({ trial: true })
})
