import { mkdir, readdir, writeFile } from 'node:fs/promises'
import { expect, type Page } from '@playwright/test'
import { startApp } from './app.ts'
import { test } from './builtApp.ts'

/** Nearly all files know the name, and get another one with it. */
const version = (productName: string) => ({ settings: { product: { productName } } })

const hasNewVersion = (page: Page) =>
  page.evaluate(async () => (await navigator.serviceWorker.ready).waiting !== null)

test('the app opens without a network and changes its version only as a whole', async ({
  page,
  context,
  publish,
}, { outputDir }) => {
  test.setTimeout(600_000)
  const url = await publish(version('First Log'))
  await startApp(page, url)
  await page.evaluate(() => navigator.serviceWorker.ready)

  await mkdir(`${outputDir}/app/papers`)
  await writeFile(`${outputDir}/app/papers/invoice-118.html`, '<p>Invoice 118</p>')
  await page.goto(`${url}papers/invoice-118.html`)
  await expect(page.getByText('Invoice 118')).toBeVisible()

  await context.setOffline(true)
  await startApp(page, url)
  await expect(page.getByText('First Log')).toBeVisible()

  const assets = `${outputDir}/app/assets`
  const files = await readdir(assets)
  await publish(version('Second Log'))
  const kept = await readdir(assets)
  const gone = files.filter((file) => !kept.includes(file))
  expect(gone).not.toEqual([])
  await context.setOffline(false)
  // The running version finds what it hasn't loaded yet on the phone.
  const found = await page.evaluate(async (files) => {
    const answers = await Promise.all(files.map((file) => fetch(`assets/${file}`)))
    return answers.map(({ headers }) => headers.get('Content-Type'))
  }, gone)
  // What the server lacks, it answers with its first page.
  expect(found.filter((type) => !type || type.includes('html'))).toEqual([])

  await startApp(page, url)
  await expect.poll(() => hasNewVersion(page), { timeout: 300_000 }).toBe(true)
  await context.setOffline(true)
  await startApp(page, url)
  await expect(page.getByText('Second Log')).toBeVisible()
})
