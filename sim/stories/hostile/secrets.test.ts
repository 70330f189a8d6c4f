// A driver works for a week, with diagnostics on. No file on his phone, and none that it sends, may hold a password, a key
// or a code.
import { expect, test, vi } from 'vitest'
import { buildSettings } from '../../../src/core/buildSettings.ts'
import { HOUR } from '../../../src/core/text/units.ts'
import type { FilePath, Files } from '../../../src/platform/storage/files.ts'
import { unpack } from '../../carrier/envelope.ts'
import { comesToRest, lives } from '../../fortnight/deeds.ts'
import { fortnightOf } from '../../fortnight/fortnight.ts'
import { comes, openWorld } from '../../fortnight/world.ts'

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
  vi.spyOn(console, 'debug').mockReturnValue()
  const { make, lives: told } = fortnightOf(12, 7)
  const world = openWorld('2026-06-08T04:00:20', make)
  const { carrier, clock } = world
  const dale = comes(world, 'Dale')
  const { driver, handset } = dale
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
  const steps = told.Dale.split('; ')
  // The carrier asks for them each morning.
  const asks = setInterval(carrier.fetchesDiagnostics, 24 * HOUR)
  await clock.goesOn([lives(world, dale, [...steps, 'the app dies', 'looks at the phone'])])
  await clock.goesOn([comesToRest(world, dale)])
  clearInterval(asks)

  const files = (
    await Promise.all(
      ['storage', 'cache', 'temporary', 'shared', 'logs'].map((folder) =>
        textsIn(handset.files, folder as FilePath),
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
