import { expect, test } from '@playwright/test'
import { START, signIn, startApp } from './app.ts'

test('what was stored is there after a reload', async ({ page }) => {
  // The login page shows before the log is open.
  const inApp = (work: string) =>
    page.evaluate(`import('/src/records/app/gates.ts')
      .then(({ gateOpened }) => gateOpened('logOpened'))
      .then(() => import('/src/config/db.ts'))
      .then(({ db }) => ${work})`)

  await startApp(page)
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

  const damages = [
    () => localStorage.removeItem('signed in'),
    () => localStorage.setItem('glance', localStorage.getItem('glance')!.slice(0, 200)),
  ]
  for (const damage of damages) {
    await page.waitForFunction(() => localStorage.getItem('glance'))
    await page.evaluate(damage)
    await startApp(page)
    await page.getByRole('button', { name: 'Change duty status' }).click({ trial: true })
    expect(await whoDrives()).toBe(dale)
  }
})

test('an app that has loaded only in part says so, and loads again', async ({ page }) => {
  const rest = '**/work-*.js'
  await page.route(rest, (route) => route.abort())
  await page.goto('/')
  const tryAgain = page.getByRole('button', { name: 'Try again' })
  await expect(tryAgain).toBeVisible(START)
  await page.unroute(rest)
  await Promise.all([page.waitForEvent('load'), tryAgain.click()])
  await page.getByRole('button', { name: 'Sign in' }).click()
  await expect(page.getByText('Enter your email address.')).toBeVisible()
})
