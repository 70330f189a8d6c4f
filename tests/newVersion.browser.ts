import { readFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { test as base, expect, type Page } from '@playwright/test'

const BUILT = `${process.env.RUN_FOLDER}/app`
const TYPES = { html: 'text/html', js: 'text/javascript', css: 'text/css' }

/** Each version of this small app is a page, and a script that shows the version's name. */
type Host = {
  url: string
  /** A file that isn't uploaded yet is the last version's, or missing. */
  publish: (version: string, lacks?: 'page' | 'script') => void
}

/** The app's own worker, with the list of the small app's files. */
const workerOf = (version: string) => {
  const files = [
    { url: 'index.html', revision: version },
    { url: `assets/${version}.js`, revision: null },
  ]
  return readFileSync(`${BUILT}/serviceWorker.js`, 'utf8').replace(
    /\[\{"revision".*?\}\]/,
    JSON.stringify(files),
  )
}

const test = base.extend<{ host: Host }>({
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads it
  async host({}, use) {
    let files: Record<string, string> = {}
    let lastPage = ''
    const built = (name: string) => {
      try {
        return readFileSync(`${BUILT}/${name.replace(/\.ts$/, '$&.js')}`, 'utf8')
      } catch {
        return undefined
      }
    }
    const server = createServer(({ url = '' }, response) => {
      const name = url.slice(1) || 'index.html'
      const found = files[name] ?? (name === 'index.html' ? undefined : built(name))
      // What it lacks, it answers with its first page.
      const type = found === undefined ? 'html' : name.split('.').at(-1)!.replace('ts', 'js')
      response.setHeader('Content-Type', TYPES[type as keyof typeof TYPES])
      response.end(found ?? files['index.html'])
    })
    await new Promise<void>((listens) => server.listen(0, listens))
    await use({
      url: `http://localhost:${(server.address() as AddressInfo).port}/`,
      publish(version, lacks) {
        const page = `<body><script type="module" src="assets/${version}.js"></script>`
        files = {
          'index.html': lacks === 'page' ? lastPage : page,
          'serviceWorker.js': workerOf(version),
          ...(lacks !== 'script' && { [`assets/${version}.js`]: `document.body.append('${version}')` }),
        }
        if (!lacks) lastPage = page
      },
    })
    server.closeAllConnections()
    server.close()
  },
})

/** The phone without an app, at the same host. */
async function openPhone(page: Page, { url }: Host): Promise<void> {
  await page.goto(`${url}src/platform/browser/testing/phoneAlone.html`)
  await page.waitForFunction(() => globalThis.phone)
}

async function keepFirst(page: Page, host: Host): Promise<void> {
  host.publish('First')
  await page.goto(host.url)
  await page.evaluate(async () => {
    await navigator.serviceWorker.register('serviceWorker.js')
    await navigator.serviceWorker.ready
  })
}

test('who installs the new version has it at the next start, and the old one while its host lacks a file', async ({
  page,
  host,
}) => {
  await keepFirst(page, host)
  for (const lacks of ['script', 'page', undefined] as const) {
    host.publish('Second', lacks)
    await openPhone(page, host)
    const { ok } = await page.evaluate(() => phone.browser.openStorePage())
    expect(ok).toBe(!lacks)
    await page.goto(host.url)
    await expect(page.getByText(lacks ? 'First' : 'Second')).toBeVisible()
  }
})

test('an app that was kept with a broken file starts again with what its host has', async ({
  page,
  host,
}) => {
  await keepFirst(page, host)
  await page.evaluate(async () => {
    const version = await caches.open('app First')
    await version.put('assets/First.js', new Response('<p>', { headers: { 'Content-Type': 'text/html' } }))
  })
  await page.reload()
  await page.evaluate(async () => {
    const { dropKeptApp } = await import('/src/start/appVersion.ts' as string)
    await dropKeptApp()
  })
  await page.reload()
  await expect(page.getByText('First')).toBeVisible()
})
