// A driver works for a week, with diagnostics on. No file on his phone, and none that it sends, may hold a password, a key
// or a code.
import { expect, test } from 'vitest'
import { buildSettings } from '../src/core/buildSettings.ts'
import { HOUR, MINUTE } from '../src/core/text/units.ts'
import { dayDelta } from '../src/core/time/clock.ts'
import type { FilePath, Files } from '../src/platform/storage/files.ts'
import { unpack } from './carrier/envelope.ts'
import { beginWeek, newWorld } from './weeks/beginning.ts'
import { goOn } from './weeks/happenings.ts'
import { catchUp, signIn } from './weeks/phoneInCab.ts'

const UNLOCK_CODE = '830561'
/** The fields in which a secret may be sent: it signs the request, or lets the driver in. */
const IDENTITY = ['USERKEY', 'K', 'ELDPASSWORD', 'DOT_INSPECT_UNLOCK_CODE']

async function textsIn(files: Files, folder: FilePath): Promise<[name: string, text: string][]> {
  const found = await files.list(folder)
  const texts = (found.ok ? found.value : []).map(async ({ name }): Promise<[string, string][]> => {
    const path: FilePath = `${folder}/${name}` as FilePath
    const read = await files.readText(path)
    return read.ok ? [[path, read.value]] : textsIn(files, path)
  })
  return (await Promise.all(texts)).flat()
}

/**
 * The secret itself, and as it looks in the Base64 of a longer text. There it can begin at three places, and its first and
 * last letters depend on its neighbours: they are left out.
 */
const formsOf = (secret: string) => [
  secret,
  ...[0, 1, 2].map((before) => {
    const base64 = btoa('x'.repeat(before) + secret)
    return base64.slice(Math.ceil((before * 4) / 3), Math.floor(((before + secret.length) * 4) / 3))
  }),
]

const isIn = (text: string, secret: string) => formsOf(secret).some((form) => text.includes(form))

test('no password, key or code of a week stands in a file or an upload', async () => {
  const world = newWorld(7)
  const { carrier, driver, handsets } = world
  Object.assign(driver, { password: 'heron-Quay-61', key: 'Zk91-vault-key-77' })
  carrier.holdings.settings.DOT_INSPECT_UNLOCK_CODE = UNLOCK_CODE
  const builtIn = Object.values(buildSettings.secrets)
  // A code of four digits would be found in many a time.
  const secrets = [driver.password, driver.key, UNLOCK_CODE, ...builtIn].filter(({ length }) => length > 4)

  const sent = new Set<string>()
  const { answer } = carrier
  carrier.answer = (url, body, ...at) => {
    const { fields } = unpack(body)
    for (const [name, value] of Object.entries(fields)) {
      const text = value instanceof Uint8Array ? new TextDecoder().decode(value) : JSON.stringify(value)
      if (!IDENTITY.includes(name) && secrets.some((secret) => isIn(text ?? '', secret)))
        sent.add(`${fields.FUNC} ${name}`)
    }
    return answer(url, body, ...at)
  }
  const week = await beginWeek(world)
  await signIn(week)
  const end = dayDelta(Date.now(), 7)
  while (Date.now() < end) {
    carrier.fetchesDiagnostics()
    const morning = dayDelta(Date.now(), 1) + 3 * HOUR
    while (Date.now() < morning) await goOn(week)
    await catchUp(week)
  }
  await week.time.passes(5 * MINUTE)

  const files = (
    await Promise.all(
      ['storage', 'cache', 'temporary', 'shared', 'logs'].map((folder) =>
        textsIn(handsets[0].files, folder as FilePath),
      ),
    )
  ).flat()
  expect(files.length).toBeGreaterThan(5)
  expect(carrier.holdings.received.phoneLogs?.length).toBeGreaterThan(0)
  const leaks = files.flatMap(([name, text]) =>
    secrets.filter((secret) => isIn(text, secret)).map((secret) => `${name}: ${secret}`),
  )
  expect([leaks, [...sent]]).toEqual([[], []])
})
