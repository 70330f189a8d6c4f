/*
 * Checks in a real browser that secrets survive lost, slow or silent stores and are never stored
 * readably. The tests act through the global `phone`, then harm one of the two stores: the
 * database `phone` or the bucket `spare`. Opening the page again drops the secrets held in memory,
 * so what is read afterwards must come from storage. Some tests replace browser functions, either
 * in the present page or by a script that runs at each later load.
 */
import { expect, type Page, test } from '@playwright/test'
import { openPhone } from '../../../../tests/app.ts'

test.beforeEach(({ page }) => openPhone(page))

test('secrets outlive the page, and lie nowhere in the clear, nor do the positions that carry them', async ({
  page,
  context,
}) => {
  await context.grantPermissions(['geolocation'])
  await context.setGeolocation({ latitude: 30, longitude: -99 })
  await page.evaluate(async () => {
    await phone.secrets.set({ 'user key': 'k3wT9xQa' })
    const wish = { timeoutMs: 5000, oldestMs: 0, accuracyMeters: 100, samples: 1, keep: true }
    await phone.backgroundPosition!.configure({ extras: { K: 'k3wT9xQa' } })
    await phone.backgroundPosition!.current(wish)
  })
  // Waits until the position is counted, so that the drawers examined below hold one.
  await expect.poll(() => page.evaluate(() => phone.backgroundPosition!.countQueued())).toBe(1)
  await page.reload()
  await page.waitForFunction(() => globalThis.phone)
  expect(await page.evaluate(() => phone.secrets.get('user key'))).toBe('k3wT9xQa')
  expect(await page.evaluate(() => phone.backgroundPosition!.state())).toMatchObject({
    extras: { K: 'k3wT9xQa' },
  })

  const stored = await page.evaluate(async () => {
    // Imported inside the page, to read the drawers as they are, without unsealing. The cast keeps
    // TypeScript from resolving a path that only the server knows.
    const { inDrawer }: typeof import('./localStore.ts') = await import(
      '/src/platform/browser/storage/localStore.ts' as string
    )
    const drawers = ['secrets', 'tracker', 'positions'] as const
    const all = await Promise.all(
      drawers.map((name) => inDrawer(name, 'readonly', (store) => store.getAll())),
    )
    // JSON shows an `ArrayBuffer` as an empty object, so the bytes of the parts are also decoded
    // one by one. A text stored in the clear would show up here.
    const text = (one: object) =>
      JSON.stringify(one) + Object.values(one).map((part) => new TextDecoder('latin1').decode(part))
    return all.flat().map((one) => (one instanceof CryptoKey ? one.extractable : text(one)))
  })
  const sealed = expect.not.stringMatching(/k3wT9xQa|-99/)
  // Records come in the order of the drawers, and within one by key: in `secrets` the text under
  // `all`, then the key under `key`, which must not be extractable. One record each from `tracker`
  // and `positions` follows.
  expect(stored).toEqual([sealed, false, sealed, sealed])

  await page.evaluate(() => phone.secrets.remove('user key'))
  expect(await page.evaluate(() => phone.secrets.get('user key'))).toBeUndefined()
})

test('secrets outlive a store that the browser throws away, and a removed one stays away', async ({
  page,
}) => {
  await page.evaluate(async () => {
    // Both secrets share one stored text, so neither of two simultaneous changes may undo the
    // other.
    await Promise.all([phone.secrets.set({ 'user key': 'k3wT9xQa' }), phone.secrets.set({ code: '4711' })])
    await phone.secrets.remove('code')
  })
  const losses = [`indexedDB.deleteDatabase('phone')`, `navigator.storageBuckets.delete('spare')`]
  // The losses build on each other. After the first, the secret can only come from the spare
  // store, which refills the usual one. After the second, it is found only if that refill was
  // stored.
  for (const loss of losses) {
    // `void` keeps the test from waiting for the deletion, which is blocked as long as this page
    // has the database open.
    await page.evaluate(`void ${loss}`)
    await openPhone(page)
    const found = await page.evaluate(() => Promise.all(['user key', 'code'].map(phone.secrets.get)))
    expect(found).toEqual(['k3wT9xQa', undefined])
  }
})

test('a secret gets its spare copy also after the browser has collected its garbage', async ({ page }) => {
  // Opens the spare store before the collection. If nothing held its bucket, the copy made by
  // `set` below would never end.
  await page.evaluate(() => phone.secrets.get('user key'))
  await page.requestGC()
  await page.evaluate(() => phone.secrets.set({ 'user key': 'k3wT9xQa' }))
  await page.evaluate(`void indexedDB.deleteDatabase('phone')`)
  await openPhone(page)
  expect(await page.evaluate(() => phone.secrets.get('user key'))).toBe('k3wT9xQa')
})

/** The spare store opens, but takes longer than the app waits for its copy. */
const SLOW_SPARE = `{
  const open = navigator.storageBuckets.open.bind(navigator.storageBuckets)
  navigator.storageBuckets.open = (...wish) => new Promise((go) => setTimeout(go, 4000)).then(() => open(...wish))
}`

const spareCopy = (page: Page) =>
  page.evaluate(async () => {
    // The spare store has its own key in its own drawer, so the copy can be unsealed without the
    // usual store. An empty text stands for no readable copy, which lets a poll go on.
    const { inSpareDrawer } = await import('/src/platform/browser/storage/localStore.ts' as string)
    const { sealedDrawer } = await import('/src/platform/browser/storage/sealedDrawer.ts' as string)
    return (await sealedDrawer(inSpareDrawer, 'secrets').get('all')) ?? ''
  })

test('a slow spare store gets its copy, and is waited for when it has the only one', async ({ page }) => {
  await page.evaluate(() => phone.secrets.set({ 'user key': 'old' }))
  await page.addInitScript(SLOW_SPARE)
  await openPhone(page)
  // The store opens after 4000 ms, but `set` waits only 3000 for the copy. It returns earlier, and
  // the copy must still arrive in the background.
  await page.evaluate(() => phone.secrets.set({ 'user key': 'k3wT9xQa' }))
  await expect.poll(() => spareCopy(page)).toContain('k3wT9xQa')
  await page.evaluate(`void indexedDB.deleteDatabase('phone')`)
  await openPhone(page)
  // Now the delay lies within the 20 seconds allowed for restoring, so the secret is found. `old`
  // would mean that the late copy was lost.
  expect(await page.evaluate(() => phone.secrets.get('user key'))).toBe('k3wT9xQa')
})

test('a lost spare copy is made anew, and stands in for a store that does not open', async ({ page }) => {
  await page.evaluate(() => phone.secrets.set({ 'user key': 'k3wT9xQa' }))
  await page.evaluate(`navigator.storageBuckets.delete('spare')`)
  await openPhone(page)
  // Reading is enough to renew the copy: the first read after a start also compares the spare
  // store with what it found.
  await page.evaluate(() => phone.secrets.get('user key'))
  await expect.poll(() => spareCopy(page)).toContain('k3wT9xQa')

  // Hits the usual store only, because the bucket has a factory object of its own.
  await page.addInitScript(`indexedDB.open = () => { throw new Error('Internal error') }`)
  await openPhone(page)
  expect(await page.evaluate(() => phone.secrets.get('user key'))).toBe('k3wT9xQa')
})

test('a secret that stays the same is not written again, where a kill could break its store', async ({
  page,
}) => {
  await page.evaluate(() => phone.secrets.set({ code: '4711' }))
  await openPhone(page)
  // Both stores use this prototype, so a write to either would be noticed.
  await page.evaluate(`void (IDBObjectStore.prototype.put = () => { globalThis.wasWritten = true })`)
  await page.evaluate(() => phone.secrets.set({ code: '4711' }))
  expect(await page.evaluate('globalThis.wasWritten')).toBeUndefined()
})

test('a secret is kept when the spare store never answers', async ({ page }) => {
  await page.evaluate(() => {
    const never = () => new Promise<never>(() => undefined)
    // `delete` must hang as well, since it is the way out when copying fails. `set` has to give up
    // waiting and write to the usual store. The replacements are gone when the page is opened
    // again.
    Object.assign(navigator.storageBuckets!, { open: never, delete: never })
    return phone.secrets.set({ 'user key': 'k3wT9xQa' })
  })
  await openPhone(page)
  expect(await page.evaluate(() => phone.secrets.get('user key'))).toBe('k3wT9xQa')
})
