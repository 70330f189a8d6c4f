import { once } from '../once.ts'
import type { Secrets } from '../secrets.ts'
import { sealedDrawer } from './sealedDrawer.ts'

/** Under this name lie all of them together: the app asks for several when it starts, and waits. */
const ALL = 'all'

export function browserSecrets(): Secrets {
  const drawer = sealedDrawer('secrets')
  const read = once(async () => new Map<string, string>(JSON.parse((await drawer.get(ALL)) ?? '[]')))

  async function change(act: (secrets: Map<string, string>) => void): Promise<void> {
    const secrets = await read()
    act(secrets)
    await drawer.put(JSON.stringify([...secrets]), ALL)
  }

  return {
    get: async (key) => (await read()).get(key),
    set: (key, value) => change((secrets) => secrets.set(key, value)),
    remove: (key) => change((secrets) => secrets.delete(key)),
  }
}
