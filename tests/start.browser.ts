import { expect, test } from '@playwright/test'
import { startApp } from './app.ts'

test('what was stored is there after a reload', async ({ page }) => {
  // The login page shows before the log is open.
  const inApp = (work: string) =>
    page.evaluate(`import('/src/records/gates.ts')
      .then(({ gateOpened }) => gateOpened('logOpened'))
      .then(() => import('/src/config/db.ts'))
      .then(({ db }) => ${work})`)

  await startApp(page)
  await inApp(`db.write("CREATE TABLE kept AS SELECT 'here' AS word")`)
  await page.reload()
  await startApp(page)
  expect(await inApp(`db.read("SELECT word FROM kept")`)).toEqual([{ word: 'here' }])
})
