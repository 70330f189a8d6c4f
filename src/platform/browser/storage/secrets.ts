import { once } from '../../once.ts'
import type { Secrets } from '../../storage/secrets.ts'
import { turns } from '../../turns.ts'
import { dropSpareStore, inDrawer, inSpareDrawer, type LocalStore } from './localStore.ts'
import { sealedDrawer } from './sealedDrawer.ts'

/** All secrets are stored as one text under this name: the app needs several when it starts, and waits for them. */
const ALL = 'all'

/** In ms. A sign-in doesn't wait longer for the spare copy. */
const WAIT_TO_COPY = 3000
/** In ms. A phone that was just switched on is slow, and without the copy the driver would be signed out. */
const WAIT_TO_RESTORE = 20_000

const within = <Value>(ms: number, work: Promise<Value>) =>
  Promise.race([work, new Promise<undefined>((resolve) => setTimeout(resolve, ms))])

/**
 * Secrets are stored twice. A driver whose key is lost is signed out, and can't sign in again without a network. A kill can break a store
 * that is being written, so the spare one is written only when something has changed.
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
    // If the phone is full, the next start tries again.
    if (all) await drawer.keep(all).catch(() => undefined)
    return all
  }

  // If copying fails, the old copy goes, too: it could bring back the key of a driver who has signed out.
  const copy = (all: string) =>
    spare
      .keep(all)
      .catch(dropSpareStore)
      .catch(() => undefined)

  async function change(act: (secrets: Map<string, string>) => void): Promise<void> {
    const secrets = await read()
    act(secrets)
    // Read anew after the wait for the spare store: there may have been another change meanwhile.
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
    /** Writes only if something has changed: a kill may break a store that is being written. */
    keep: (all: string) =>
      inTurn(async () => {
        if ((await drawer.get(ALL)) !== all) await drawer.put(all, ALL)
      }),
  }
}
