import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { text } from 'node:stream/consumers'
import { expect, type Page, test } from '@playwright/test'
import type { Shown } from '../handset/dialogs.ts'
import type { Upload } from '../links/http.ts'
import type { SqlValue } from '../storage/database.ts'
import { FILE_CASES } from '../testing/files.cases.ts'

const open = async (page: Page) => {
  await page.goto('/src/platform/browser/testing/phoneAlone.html')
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
    const cases: typeof import('../testing/files.cases.ts') = await import(
      '/src/platform/testing/files.cases.ts' as string
    )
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

test('a database goes on in a new worker when the browser ends its own', async ({ page }) => {
  await page.evaluate(() => {
    const start = Worker
    globalThis.Worker = class extends start {
      constructor(...how: ConstructorParameters<typeof Worker>) {
        super(...how)
        addEventListener('end of workers', () => this.terminate())
      }
    }
  })
  await sql(page, ['CREATE TABLE duty AS SELECT 7 AS at'])
  const endless = 'WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n) SELECT max(i) FROM n'
  const unanswered = sql(page, [endless])
  await page.evaluate(() => dispatchEvent(new Event('end of workers')))
  expect(await unanswered).toBe('failed')
  expect(await sql(page, ['SELECT * FROM duty'])).toEqual([{ at: 7 }])
})

for (const { part, at } of [
  { part: "the library's mark", at: 0 },
  { part: 'the first page', at: 4096 },
]) {
  test(`a database whose files have lost ${part} is told, and nothing of it is deleted`, async ({ page }) => {
    await sql(page, ['CREATE TABLE duty AS SELECT 7 AS at'])
    // A page that is gone leaves the files free.
    await open(page)
    const { before, opened, after } = await page.evaluate(async (at) => {
      const { folderAt }: typeof import('./storage/fileTree.ts') = await import(
        '/src/platform/browser/storage/fileTree.ts' as string
      )
      const folder = await folderAt('databases/log/.opaque')
      const files = (await Array.fromAsync(folder.values())) as FileSystemFileHandle[]
      const sizes = () => Promise.all(files.map(async (file) => (await file.getFile()).size))
      const before = await sizes()
      for (const file of files.filter((_, index) => before[index] > 4096)) {
        const writable = await file.createWritable({ keepExistingData: true })
        await writable.write({ type: 'write', position: at, data: new Uint8Array(4096) })
        await writable.close()
      }
      return { before, opened: await phone.databases.open('log'), after: await sizes() }
    }, at)
    expect(opened).toMatchObject({ ok: false, why: 'failed' })
    expect(after).toEqual(before)
  })
}

test('a full phone says so and keeps what it has', async ({ page, context }) => {
  await sql(page, ['CREATE TABLE duty AS SELECT 7 AS at'])
  await page.evaluate(() => phone.files.write('storage/log.txt', 'off duty'))
  const devtools = await context.newCDPSession(page)
  const origin = new URL(page.url()).origin
  await devtools.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 5_000_000 })

  const told = await page.evaluate(async () => {
    const database = await phone.databases.open('log')
    const text = 'x'.repeat(9_000_000)
    const insert = { sql: 'INSERT INTO duty VALUES (?)', values: [text] }
    return Promise.all([
      database.ok && database.value.transact([insert]),
      phone.files.write('storage/log.txt', text),
      phone.files.append('storage/log.txt', text),
    ])
  })
  const inFull = { ok: false, why: 'full' }
  expect(told).toMatchObject([{ why: 'failed', detail: expect.stringContaining('write') }, inFull, inFull])
  expect(await sql(page, ['SELECT at FROM duty'])).toEqual([{ at: 7 }])
  expect(await page.evaluate(() => phone.files.readText('storage/log.txt'))).toMatchObject({
    value: 'off duty',
  })
})

test('secrets outlive the page, and lie nowhere in the clear, nor do the positions that carry them', async ({
  page,
  context,
}) => {
  await context.grantPermissions(['geolocation'])
  await context.setGeolocation({ latitude: 30, longitude: -99 })
  await page.evaluate(async () => {
    await phone.secrets.set('user key', 'k3wT9xQa')
    const wish = { timeoutMs: 5000, oldestMs: 0, accuracyMeters: 100, samples: 1, keep: true }
    await phone.backgroundPosition!.configure({ extras: { K: 'k3wT9xQa' } })
    await phone.backgroundPosition!.current(wish)
  })
  await expect.poll(() => page.evaluate(() => phone.backgroundPosition!.countQueued())).toBe(1)
  await page.reload()
  await page.waitForFunction(() => globalThis.phone)
  expect(await page.evaluate(() => phone.secrets.get('user key'))).toBe('k3wT9xQa')
  expect(await page.evaluate(() => phone.backgroundPosition!.state())).toMatchObject({
    extras: { K: 'k3wT9xQa' },
  })

  const stored = await page.evaluate(async () => {
    const { inDrawer }: typeof import('./storage/localStore.ts') = await import(
      '/src/platform/browser/storage/localStore.ts' as string
    )
    const drawers = ['secrets', 'tracker', 'positions'] as const
    const all = await Promise.all(
      drawers.map((name) => inDrawer(name, 'readonly', (store) => store.getAll())),
    )
    const text = (one: object) =>
      JSON.stringify(one) + Object.values(one).map((part) => new TextDecoder('latin1').decode(part))
    return all.flat().map((one) => (one instanceof CryptoKey ? one.extractable : text(one)))
  })
  const sealed = expect.not.stringMatching(/k3wT9xQa|-99/)
  expect(stored).toEqual([sealed, false, sealed, sealed])

  await page.evaluate(() => phone.secrets.remove('user key'))
  expect(await page.evaluate(() => phone.secrets.get('user key'))).toBeUndefined()
})

test('secrets outlive a store that the browser throws away, and a removed one stays away', async ({
  page,
}) => {
  await page.evaluate(async () => {
    await Promise.all([phone.secrets.set('user key', 'k3wT9xQa'), phone.secrets.set('code', '4711')])
    await phone.secrets.remove('code')
  })
  const losses = [`indexedDB.deleteDatabase('phone')`, `navigator.storageBuckets.delete('spare')`]
  for (const loss of losses) {
    await page.evaluate(`void ${loss}`)
    await open(page)
    const found = await page.evaluate(() => Promise.all(['user key', 'code'].map(phone.secrets.get)))
    expect(found).toEqual(['k3wT9xQa', undefined])
  }
})

test('a secret gets its spare copy also after the browser has collected its garbage', async ({ page }) => {
  await page.evaluate(() => phone.secrets.get('user key'))
  await page.requestGC()
  await page.evaluate(() => phone.secrets.set('user key', 'k3wT9xQa'))
  await page.evaluate(`void indexedDB.deleteDatabase('phone')`)
  await open(page)
  expect(await page.evaluate(() => phone.secrets.get('user key'))).toBe('k3wT9xQa')
})

/** It opens, but takes longer than anybody waits for a mere copy. */
const SLOW_SPARE = `{
  const open = navigator.storageBuckets.open.bind(navigator.storageBuckets)
  navigator.storageBuckets.open = (...wish) => new Promise((go) => setTimeout(go, 4000)).then(() => open(...wish))
}`

const spareCopy = (page: Page) =>
  page.evaluate(async () => {
    const { inSpareDrawer } = await import('/src/platform/browser/storage/localStore.ts' as string)
    const { sealedDrawer } = await import('/src/platform/browser/storage/sealedDrawer.ts' as string)
    return (await sealedDrawer(inSpareDrawer, 'secrets').get('all')) ?? ''
  })

test('a slow spare store gets its copy, and is waited for when it has the only one', async ({ page }) => {
  await page.evaluate(() => phone.secrets.set('user key', 'old'))
  await page.addInitScript(SLOW_SPARE)
  await open(page)
  await page.evaluate(() => phone.secrets.set('user key', 'k3wT9xQa'))
  await expect.poll(() => spareCopy(page)).toContain('k3wT9xQa')
  await page.evaluate(`void indexedDB.deleteDatabase('phone')`)
  await open(page)
  expect(await page.evaluate(() => phone.secrets.get('user key'))).toBe('k3wT9xQa')
})

test('a lost spare copy is made anew, and stands in for a store that does not open', async ({ page }) => {
  await page.evaluate(() => phone.secrets.set('user key', 'k3wT9xQa'))
  await page.evaluate(`navigator.storageBuckets.delete('spare')`)
  await open(page)
  await page.evaluate(() => phone.secrets.get('user key'))
  await expect.poll(() => spareCopy(page)).toContain('k3wT9xQa')

  await page.addInitScript(`indexedDB.open = () => { throw new Error('Internal error') }`)
  await open(page)
  expect(await page.evaluate(() => phone.secrets.get('user key'))).toBe('k3wT9xQa')
})

test('a secret that stays the same is not written again, where a kill could break its store', async ({
  page,
}) => {
  await page.evaluate(() => phone.secrets.set('code', '4711'))
  await open(page)
  await page.evaluate(`void (IDBObjectStore.prototype.put = () => { globalThis.wasWritten = true })`)
  await page.evaluate(() => phone.secrets.set('code', '4711'))
  expect(await page.evaluate('globalThis.wasWritten')).toBeUndefined()
})

test('a secret is kept when the spare store never answers', async ({ page }) => {
  await page.evaluate(() => {
    const never = () => new Promise<never>(() => undefined)
    Object.assign(navigator.storageBuckets!, { open: never, delete: never })
    return phone.secrets.set('user key', 'k3wT9xQa')
  })
  await open(page)
  expect(await page.evaluate(() => phone.secrets.get('user key'))).toBe('k3wT9xQa')
})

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

test('pickers and the text prompt answer with what was entered', async ({ page }) => {
  const press = (name: string) => page.getByRole('button', { name }).click()
  const answers = page.evaluate(async () => {
    const { pick, pickDate, pickTime, promptText, actionSheet } = phone.dialogs
    const items = ['118', '204'].map((value) => ({ text: `Truck ${value}`, value }))
    return [
      await pick({ title: 'Truck', items, preset: '118', done: 'Take', cancel: 'Leave' }).answer,
      await pickDate('Day', { year: 2026, month: 3, day: 8 }).answer,
      await pickTime('Start', { hour: 1, minute: 5 }).answer,
      await pickTime('End', { hour: 1, minute: 5 }).answer,
      await promptText('Why?', 'Note', ['Save', 'Skip'], '').answer,
      await actionSheet('Send', ['Mail', 'Web']).answer,
      await actionSheet('More', ['Mail', 'Web']).answer,
    ]
  })
  await page.getByText('Truck 204').click()
  await press('Take')
  await press('Done')
  // Half a time is no answer.
  await page.getByRole('textbox', { name: 'Start' }).fill('')
  await press('Done')
  await page.getByRole('textbox', { name: 'Start' }).fill('14:30')
  await press('Done')
  await press('Cancel')
  await page.getByRole('textbox', { name: 'Note' }).fill('fuel')
  await page.keyboard.press('Enter')
  await press('Web')
  await page.getByRole('dialog', { name: 'More' }).click({ position: { x: 5, y: 5 } })
  expect(await answers).toEqual([
    '204',
    { year: 2026, month: 3, day: 8 },
    { hour: 14, minute: 30 },
    'cancelled',
    { button: 1, text: 'fuel' },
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
