import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { text } from 'node:stream/consumers'
import { expect, test } from '@playwright/test'
import { openPhone } from '../../../tests/app.ts'
import type { Shown } from '../handset/dialogs.ts'
import type { Upload } from '../links/http.ts'

test.beforeEach(({ page }) => openPhone(page))

test('positions that could not be posted wait for the next page, which posts them in their order', async ({
  page,
  context,
}) => {
  await context.grantPermissions(['geolocation'])
  const posted: unknown[] = []
  let isUp = false
  await context.route('**/positions', (route) => {
    if (!isUp) return route.abort()
    posted.push(route.request().postDataJSON().location[0])
    return route.fulfill({ body: '{"S":"11,,,"}' })
  })
  await page.evaluate(async () => {
    const tracker = phone.backgroundPosition!
    const url = `${location.origin}/positions`
    await tracker.configureAnew({ url, locationUpdateIntervalMs: 0, stopOnTerminate: false })
    await tracker.start()
  })
  const count = () => page.evaluate(() => phone.backgroundPosition!.countQueued())
  for (const [index, latitude] of [30, 31, 32].entries()) {
    await context.setGeolocation({ latitude, longitude: -99 })
    await expect.poll(count).toBe(index + 1)
  }

  expect(await page.evaluate(() => phone.backgroundPosition!.sendQueued())).toMatchObject({ ok: false })

  isUp = true
  await page.reload()
  await page.waitForFunction(() => globalThis.phone)
  expect(await page.evaluate(() => phone.backgroundPosition!.state())).toMatchObject({ enabled: true })
  await expect.poll(() => posted.slice(0, 3)).toEqual([30, 31, 32])
})

test('positions come as soon as the driver allows them', async ({ page, context }) => {
  const heard = await page.evaluateHandle(async () => {
    const heard: unknown[] = []
    phone.backgroundPosition!.onFailure((why) => heard.push(why))
    phone.backgroundPosition!.onProviderChange((isOn) => heard.push(isOn))
    phone.backgroundPosition!.onPosition(({ lat }) => heard.push(lat))
    await phone.backgroundPosition!.start()
    return heard
  })
  await expect.poll(() => heard.jsonValue()).toEqual([false, 'not allowed'])

  await context.setGeolocation({ latitude: 30, longitude: -99 })
  await context.grantPermissions(['geolocation'])
  await expect.poll(() => heard.jsonValue()).toEqual([false, 'not allowed', true, 30])
})

test('requests tell how they ended, and a download that breaks leaves no file', async ({ page }) => {
  let uploaded = ''
  const server = createServer(async (request, response) => {
    response.setHeader('Access-Control-Allow-Origin', '*').setHeader('Access-Control-Allow-Headers', '*')
    if (request.url === '/fine') response.end('fine')
    if (request.url === '/time')
      response
        .writeHead(405, { Date: new Date(7000).toUTCString(), 'Access-Control-Expose-Headers': 'Date' })
        .end()
    if (request.url === '/busy') response.writeHead(503).end('busy')
    if (request.url === '/breaks') {
      response.writeHead(200, { 'Content-Length': 1000 }).write('the first lines')
      setTimeout(() => response.destroy(), 200)
    }
    if (request.url !== '/upload') return
    uploaded += await text(request)
    response.end('taken')
  }).listen()
  const at = `http://localhost:${(server.address() as AddressInfo).port}`

  const results = await page.evaluate(async (at) => {
    const { http, files } = phone
    await files.write('storage/log.txt', 'off duty')
    const upload: Omit<Upload, 'file'> = {
      fileName: 'may.txt',
      mimeType: 'text/plain',
      fields: [
        ['FUNC', '7'],
        ['A', '1'],
      ],
      header: ['headerParam', 'x'],
    }
    return {
      fine: await http.get(`${at}/fine`, 5000),
      time: await http.timeAt(`${at}/time`, 5000),
      hiddenTime: (await http.timeAt(`${at}/fine`, 5000)) ?? 'none',
      busy: await http.postForm(`${at}/busy`, { a: 'b' }, 5000),
      silent: await http.postJson(`${at}/silent`, {}, {}, 300),
      nobody: await http.get('http://localhost:1', 5000),
      breaks: await http.download(`${at}/breaks`, 'storage/new/film.mp4', 5000),
      left: await files.stat('storage/new/film.mp4'),
      whole: await http.download(`${at}/fine`, 'storage/new/film.mp4', Infinity),
      kept: await files.readText('storage/new/film.mp4'),
      upload: await http.upload(`${at}/upload`, { file: 'storage/log.txt', ...upload }, 5000),
      missing: await http.upload(`${at}/upload`, { file: 'storage/none.txt', ...upload }, 5000),
    }
  }, at)
  server.close()

  expect(results).toMatchObject({
    fine: { ok: true, value: 'fine' },
    time: 7000,
    hiddenTime: 'none',
    busy: { why: 'status', status: 503, detail: 'busy' },
    silent: { why: 'time-out' },
    nobody: { why: 'no answer' },
    breaks: { why: 'no answer' },
    left: { why: 'missing' },
    whole: { ok: true },
    kept: { value: 'fine' },
    upload: { ok: true, value: 'taken' },
    missing: { why: 'no file' },
  })
  expect(uploaded).toMatch(/name="FUNC".*name="A".*filename="may.txt".*text\/plain.*off duty/s)
})

test('a dialog answers once: to a button, to the back button, or to the caller who closes it', async ({
  page,
}) => {
  const ask = () =>
    page.evaluate(() => {
      const asked = phone.dialogs.confirm('Log out?', 'LOG OUT', ['Yes', 'No'])
      Object.assign(globalThis, { asked })
    })
  const answer = () => page.evaluate(() => (globalThis as unknown as { asked: Shown<number> }).asked.answer)

  await ask()
  await page.getByRole('button', { name: 'No' }).click()
  expect(await answer()).toBe(2)
  await expect(page.getByText('Log out?')).toBeHidden()

  await ask()
  await expect(page.getByText('Log out?')).toBeVisible()
  await page.goBack()
  expect(await answer()).toBe(0)
  await expect(page.getByText('Log out?')).toBeHidden()

  await ask()
  await page.evaluate(() => (globalThis as unknown as { asked: Shown<number> }).asked.close())
  expect(await answer()).toBe(0)
  await expect(page.getByText('Log out?')).toBeHidden()
})

test('pickers answer with what was entered', async ({ page }) => {
  const press = (name: string) => page.getByRole('button', { name }).click()
  const answers = page.evaluate(async () => {
    const { pick, pickDate, pickTime, actionSheet } = phone.dialogs
    const items = ['118', '204'].map((value) => ({ text: `Truck ${value}`, value }))
    return [
      await pick({ title: 'Truck', items, preset: '118' }).answer,
      await pickDate('Day', { year: 2026, month: 3, day: 8 }).answer,
      await pickTime('Start', { hour: 1, minute: 5 }).answer,
      await pickTime('End', { hour: 1, minute: 5 }).answer,
      await actionSheet('Send', ['Mail', 'Web']).answer,
      await actionSheet('More', ['Mail', 'Web']).answer,
    ]
  })
  await page.getByText('Truck 204').click()
  await press('Done')
  await press('Done')
  // Without a whole time, "Done" must not answer.
  await page.getByRole('textbox', { name: 'Start' }).fill('')
  await press('Done')
  await page.getByRole('textbox', { name: 'Start' }).fill('14:30')
  await press('Done')
  await press('Cancel')
  await press('Web')
  await page.getByRole('dialog', { name: 'More' }).click({ position: { x: 5, y: 5 } })
  expect(await answers).toEqual([
    '204',
    { year: 2026, month: 3, day: 8 },
    { hour: 14, minute: 30 },
    'cancelled',
    2,
    0,
  ])
})

test('a page that is to run in the background holds a lock, with a notice or without', async ({ page }) => {
  const isKeptAwake = async () =>
    (await page.evaluate(() => navigator.locks.query())).held?.some(({ name }) =>
      name?.includes('background'),
    )
  for (const mode of ['silent', 'off', 'on', 'off'] as const) {
    await page.evaluate((mode) => phone.lifeCycle.keepRunningInBackground(mode), mode)
    await expect.poll(isKeptAwake).toBe(mode !== 'off')
  }
})

test('the driver chooses the USB drive once, whatever is asked of it together', async ({ page }) => {
  const outcome = await page.evaluate(async () => {
    let isOpen = false
    const showDirectoryPicker = async () => {
      if (isOpen) throw new Error('File picker already active')
      isOpen = true
      await new Promise((chosen) => setTimeout(chosen, 50))
      isOpen = false
      const root = await navigator.storage.getDirectory()
      return root.getDirectoryHandle('drive', { create: true })
    }
    Object.assign(window, { showDirectoryPicker })
    const [, saved] = await Promise.all([phone.usbDrive!.list(), phone.usbDrive!.save('log.txt', 'ELD')])
    return [saved.ok, await phone.usbDrive!.list()]
  })
  expect(outcome).toEqual([true, { ok: true, value: ['log.txt'] }])
})
