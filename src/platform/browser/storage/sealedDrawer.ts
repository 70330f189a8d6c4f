import { once } from '../../once.ts'
import { turns } from '../../turns.ts'
import type { Drawer, LocalStore } from './localStore.ts'

/** An encrypted text. Only this browser can read it, as long as it has its key. */
type Sealed = { iv: Uint8Array<ArrayBuffer>; text: ArrayBuffer }

const CIPHER = 'AES-GCM'
const KEY = 'key'

export function sealedDrawer(inDrawer: LocalStore, drawer: Drawer) {
  const theKey = once(() => keyOf(inDrawer))
  // Encrypting takes varying time. Without an order, an older text could be stored over a newer one.
  const inTurn = turns()

  const remove = (key: IDBValidKey) =>
    inTurn(async () => void (await inDrawer(drawer, 'readwrite', (store) => store.delete(key))))

  return {
    async get(key: IDBValidKey): Promise<string | undefined> {
      const sealed = await inDrawer<Sealed | undefined>(drawer, 'readonly', (store) => store.get(key))
      return sealed && unseal(sealed, await theKey())
    },
    /** Without `key` the text is added under the next number. Returns the key. */
    put: (text: string, key?: IDBValidKey) =>
      inTurn(async () => {
        const sealed = await seal(text, await theKey())
        return inDrawer(drawer, 'readwrite', (store) => store.put(sealed, key))
      }),
    remove,
    keys: () => inDrawer(drawer, 'readonly', (store) => store.getAllKeys()),
    count: () => inDrawer(drawer, 'readonly', (store) => store.count()),
  }
}

async function seal(text: string, key: CryptoKey): Promise<Sealed> {
  const iv = crypto.getRandomValues(new Uint8Array(12))
  const bytes = new TextEncoder().encode(text)
  return { iv, text: await crypto.subtle.encrypt({ name: CIPHER, iv }, key, bytes) }
}

/** Undefined if the text was encrypted with a key that is gone: it can't be read any more. */
async function unseal({ iv, text }: Sealed, key: CryptoKey): Promise<string | undefined> {
  const bytes = await crypto.subtle.decrypt({ name: CIPHER, iv }, key, text).catch(() => undefined)
  return bytes && new TextDecoder().decode(bytes)
}

/** The key of this browser. This page can use it, but never read it. */
async function keyOf(inDrawer: LocalStore): Promise<CryptoKey> {
  const find = () => inDrawer<CryptoKey | undefined>('secrets', 'readonly', (store) => store.get(KEY))
  const known = await find()
  if (known) return known
  const made = await crypto.subtle.generateKey({ name: CIPHER, length: 256 }, false, ['encrypt', 'decrypt'])
  // If another drawer or tab has stored one meanwhile, that one counts.
  await inDrawer('secrets', 'readwrite', (store) => store.add(made, KEY)).catch(() => undefined)
  return (await find())!
}
