/*
 * Two tests of what survives a loss: a log restored by hand from a saved file, and engine records
 * that come back by themselves after their table was emptied. Both sign in, wait for the first
 * restoring to end, and write a backup before anything is restored. The helpers import the app's
 * modules inside the page, so they work on the database and files that the app itself uses.
 */
import { expect, type Page, test } from '@playwright/test'
import { signIn, startApp } from '../app.ts'

const picture = (page: Page, name: string) =>
  page.screenshot({ path: `${process.env.RUN_FOLDER}/pages/${name}.png` })

const countRecords = (page: Page): Promise<number> =>
  page.evaluate(async () => {
    const { db } = await import('/src/config/db.ts' as string)
    // An empty answer gives undefined instead of throwing, so a poll can ask again.
    return (await db.read('SELECT count(*) AS count FROM periodic'))[0]?.count
  })

/** Answers with the length of their file. */
const saveRecords = (page: Page): Promise<number> =>
  page.evaluate(async () => {
    const { saveRecentMonths } = await import('/src/backup/engine/engineBackup.ts' as string)
    const { getBackupFileList, backupPath } = await import('/src/backup/folder/backupFolder.ts' as string)
    const { phone } = await import('/src/platform/phone.ts' as string)
    // Saving has to end before the folder is listed, or the list could lack the new file.
    await saveRecentMonths()
    const [name] = await getBackupFileList('Engine-')
    // With no file yet, or one that can't be looked up, the answer is 0 and the poll in the test
    // goes round again.
    const found = name && (await phone.files.stat(backupPath(name)))
    return found?.ok ? found.value.size : 0
  })

test('the support walks a driver through the page, and a lost log comes back', async ({ page }) => {
  await startApp(page)
  await signIn(page)
  await expect(page.getByText('Restoring Log Data.')).toHaveCount(0)
  await page.evaluate(async () => {
    const { backUpLog } = await import('/src/backup/log/saveLog.ts' as string)
    // This writes the backup that the restore list offers further down.
    await backUpLog()
  })
  await page.getByRole('button', { name: 'Menu' }).click()
  await page.getByText('Phone and Engine Device').click()
  await page.getByRole('button', { name: 'App Maintenance' }).click()
  await expect(page.getByRole('heading', { name: 'App Maintenance' })).toBeVisible()
  await picture(page, 'maintenance')
  await page.getByRole('button', { name: 'Restore Logs' }).click()
  await expect(page.getByText('Choose from Folder')).toBeVisible()
  await picture(page, 'maintenance-restore')
  // The name has to begin with four digits, two and two, parted by hyphens, which picks a button
  // by its day.
  await page.getByRole('button', { name: /^\d{4}-\d\d-\d\d/ }).click()
  await page.getByRole('button', { name: 'Continue' }).click()
  await expect(page.getByText(/Restore Complete/)).toBeVisible()
})

test("the engine's records outlast a lost database", async ({ page }) => {
  await startApp(page)
  await signIn(page)
  await expect(page.getByText('Restoring Log Data.')).toHaveCount(0)
  await page.evaluate(async () => {
    const { db } = await import('/src/config/db.ts' as string)
    const { getPeopleID } = await import('/src/config/signIn.ts' as string)
    // The recursive part counts n from 1 to 900, one row for each. ?2 is two seconds ago, so the
    // times run from 1999 to 1100 milliseconds before now, one millisecond apart and none in the
    // future.
    await db.write(
      `WITH RECURSIVE records(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM records WHERE n < 900)
       INSERT INTO periodic (peopleid, assetid, histtime, transtime, recordtime, firmware, uploaded, iosixstr)
       SELECT ?1, 41, ?2 + n, ?2 + n, ?2 + n, '412', 1, '0,0,1,1,37,-94' FROM records`,
      [getPeopleID(), Date.now() - 2000],
    )
  })
  // The file waits until this run has read what the files held before.
  await expect.poll(() => saveRecords(page), { timeout: 60_000 }).toBeGreaterThan(50_000)
  // Only the rows go; the saved file stays. The count of 0 proves that what is found after the
  // reload was brought back.
  await page.evaluate(async () => {
    const { db } = await import('/src/config/db.ts' as string)
    await db.write('DELETE FROM periodic')
  })
  expect(await countRecords(page)).toBe(0)
  await page.reload()
  // The number has to match exactly, so a record lost or restored twice fails the test.
  await expect.poll(() => countRecords(page), { timeout: 60_000 }).toBe(900)
})
