import { expect } from '@playwright/test'
import { signIn, startApp } from './app.ts'
import { test } from './builtApp.ts'

const NORTHLINE = {
  product: { productName: 'Northline Log' },
  servers: { domain: 'northline.example', agriculture: 'farm.northline.example:8443' },
  hosting: { path: '/drivers/log/' },
}

test('a carrier builds its own edition for its own servers, and serves it under a path', async ({
  page,
  context,
  publish,
}) => {
  test.setTimeout(600_000)
  const url = await publish({ edition: 'agriculture,vexaeld=0', settings: NORTHLINE })

  const [hosts, strays] = [new Set<string>(), [] as string[]]
  context.on('request', (request) => {
    const address = request.url()
    if (address.startsWith('http:') && !address.startsWith(url)) strays.push(address)
  })
  // The simulated carrier answers for all of them.
  await context.route(/^https:/, async (route) => {
    const { host, pathname } = new URL(route.request().url())
    hosts.add(host)
    await route.fetch({ url: new URL(pathname, url).href }).then(
      (response) => route.fulfill({ response }),
      () => route.abort(),
    )
  })
  await startApp(page, url)
  await expect(page.getByText('Northline Log')).toBeVisible()
  await signIn(page)
  expect([...hosts]).toEqual(
    expect.arrayContaining(['find.northline.example', 'farm.northline.example:8443']),
  )
  expect([...hosts].filter((host) => !host.includes('.northline.example'))).toEqual([])

  await page.evaluate(() => navigator.serviceWorker.ready)
  await context.unrouteAll({ behavior: 'ignoreErrors' })
  await context.setOffline(true)
  await startApp(page, url)
  await expect(page.getByRole('button', { name: 'Change duty status' })).toBeVisible()
  expect(strays).toEqual([])
})

test('over plain http the app says that this is why it does not open', async ({ page, baseURL }) => {
  await page.route('http://log.example/**', async (route) => {
    const url = route.request().url().replace('http://log.example', baseURL!)
    await route.fulfill({ response: await route.fetch({ url }) })
  })
  await page.goto('http://log.example/')
  await expect(page.getByText('opened over plain http')).toBeVisible()
  await page.screenshot({ path: `${process.env.RUN_FOLDER}/pages/plain http.png` })
  // The page may still be asking for something when the test ends.
  await page.unrouteAll({ behavior: 'ignoreErrors' })
})
