import { once } from '../../once.ts'
import type { Secrets } from '../../storage/secrets.ts'
import { turns } from '../../turns.ts'
import { dropSpareStore, inDrawer, inSpareDrawer, type LocalStore } from './localStore.ts'
import { sealedDrawer } from './sealedDrawer.ts'

/** Under this name lie all of them together: the app asks for several when it starts, and waits. */
const ALL = 'all'

/** In ms. Nobody's sign-in hangs on a mere copy. */
const WAIT_TO_COPY = 3000
/** In ms. A phone that has just come back on is slow, and giving up signs the driver out. */
const WAIT_TO_RESTORE = 20_000

const within = <Value>(ms: number, work: Promise<Value>) =>
  Promise.race([work, new Promise<undefined>((resolve) => setTimeout(resolve, ms))])

/**
 * Kept twice: a driver who loses his key is signed out, and can't sign in again where there is no network. The spare
 * store is as a rule only read, so that a kill seldom meets both.
 */
export function browserSecrets(): Secrets {
  const [drawer, spare] = [secretsIn(inDrawer), secretsIn(inSpareDrawer)]
  const read = once(async () => {
    const all = (await drawer.get().catch(() => undefined)) ?? (await restore())
    if (all) void copy(all)
    return new Map<string, string>(JSON.parse(all ?? '[]'))
  })

  async function restore(): Promise<string | undefined> {
    const all = await within(WAIT_TO_RESTORE, spare.get()).catch(() => undefined)
    // A full phone tries again at its next start.
    if (all) await drawer.keep(all).catch(() => undefined)
    return all
  }

  // Better no copy than an old one, which would bring back the key of a driver who has left.
  const copy = (all: string) =>
    spare
      .keep(all)
      .catch(dropSpareStore)
      .catch(() => undefined)

  async function change(act: (secrets: Map<string, string>) => void): Promise<void> {
    const secrets = await read()
    act(secrets)
    // As they are by then: a later change may overtake this one while it waits for the spare store.
    const all = () => JSON.stringify([...secrets])
    await within(WAIT_TO_COPY, copy(all()))
    await drawer.keep(all())
  }

  return {
    get: async (key) => (await read()).get(key),
    set: (news) =>
      change((secrets) => {
        for (const [key, value] of Object.entries(news)) secrets.set(key, value)
      }),
    remove: (key) => change((secrets) => secrets.delete(key)),
  }
}

function secretsIn(store: LocalStore) {
  const drawer = sealedDrawer(store, 'secrets')
  const inTurn = turns()
  return {
    get: () => drawer.get(ALL),
    /** Writes only what is new: a kill may break a store that is being written. */
    keep: (all: string) =>
      inTurn(async () => {
        if ((await drawer.get(ALL)) !== all) await drawer.put(all, ALL)
      }),
  }
}
