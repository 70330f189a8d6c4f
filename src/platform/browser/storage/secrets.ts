import { once } from '../../once.ts'
import type { Secrets } from '../../storage/secrets.ts'
import { dropSpareStore, inDrawer, inSpareDrawer } from './localStore.ts'
import { sealedDrawer } from './sealedDrawer.ts'

/** Under this name lie all of them together: the app asks for several when it starts, and waits. */
const ALL = 'all'

/** In ms. Nobody's start or sign-in hangs on a mere copy. */
const LONGEST_WAIT_FOR_SPARE = 3000

const inTime = <Value>(work: Promise<Value>) =>
  new Promise<Value>((resolve, reject) => {
    work.then(resolve, reject)
    setTimeout(() => reject(new Error('The spare store does not answer')), LONGEST_WAIT_FOR_SPARE)
  })

/**
 * Kept twice: a driver who loses his key is signed out, and can't sign in again where there is no network. The spare
 * store stays closed until it is needed, so that a kill seldom meets both.
 */
export function browserSecrets(): Secrets {
  const [drawer, spare] = [sealedDrawer(inDrawer, 'secrets'), sealedDrawer(inSpareDrawer, 'secrets')]
  const read = once(async () => {
    const all = (await drawer.get(ALL)) ?? (await restore())
    return new Map<string, string>(JSON.parse(all ?? '[]'))
  })

  async function restore(): Promise<string | undefined> {
    const all = await inTime(spare.get(ALL)).catch(() => undefined)
    // A full phone tries again at its next start.
    if (all) await drawer.put(all, ALL).catch(() => undefined)
    return all
  }

  async function change(act: (secrets: Map<string, string>) => void): Promise<void> {
    const secrets = await read()
    act(secrets)
    // As they are by then: a later change may overtake this one while it waits for the spare store.
    const all = () => JSON.stringify([...secrets])
    // Better no copy than an old one, which would bring back the key of a driver who has left.
    await inTime(spare.put(all(), ALL)).catch(() => inTime(dropSpareStore()).catch(() => undefined))
    await drawer.put(all(), ALL)
  }

  return {
    get: async (key) => (await read()).get(key),
    set: (key, value) => change((secrets) => secrets.set(key, value)),
    remove: (key) => change((secrets) => secrets.delete(key)),
  }
}
