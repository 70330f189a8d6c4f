import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, type Page, test } from '@playwright/test'
import { build, preview } from 'vite'
import { startApp } from './app.ts'

/** Each version's files have names of their own; the ones of the version before are gone. */
const publish = (outDir: string, version: string) =>
  build({
    logLevel: 'error',
    build: { outDir, emptyOutDir: true, rolldownOptions: { output: { banner: `/* ${version} */` } } },
    plugins: [
      { name: 'version', transformIndexHtml: (html) => html.replace(/(?<=<title>).*(?=<)/, version) },
    ],
  })

const hasNewVersion = (page: Page) =>
  page.evaluate(async () => (await navigator.serviceWorker.ready).waiting !== null)

test('the app opens without a network and changes its version only as a whole', async ({ page, context }, {
  outputDir,
}) => {
  const outDir = join(outputDir, 'app')
  test.setTimeout(180_000)
  await publish(outDir, 'first')
  const server = await preview({ build: { outDir }, preview: { port: 0 } })
  const url = server.resolvedUrls!.local[0]
  await startApp(page, url)
  await page.evaluate(() => navigator.serviceWorker.ready)

  await context.setOffline(true)
  await startApp(page, url)
  expect(await page.title()).toBe('first')

  const files = await readdir(`${outDir}/assets`)
  await publish(outDir, 'second')
  await context.setOffline(false)
  // The running version finds what it hasn't loaded yet on the phone.
  const found = await page.evaluate(
    (files) => Promise.all(files.map(async (file) => (await fetch(`assets/${file}`)).ok)),
    files,
  )
  expect(found).not.toContain(false)

  await startApp(page, url)
  await expect.poll(() => hasNewVersion(page), { timeout: 60_000 }).toBe(true)
  await context.setOffline(true)
  await startApp(page, url)
  expect(await page.title()).toBe('second')
  await server.close()
})
