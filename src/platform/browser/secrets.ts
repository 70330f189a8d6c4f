import type { Secrets } from '../secrets.ts'
import { inDrawer } from './localStore.ts'

type Sealed = { iv: Uint8Array<ArrayBuffer>; text: ArrayBuffer }

/** Not a name that a caller may use for a secret: those have a prefix. */
const KEY = 'key'
const nameOf = (key: string) => `secret ${key}`

/** Sealed with a key that the browser keeps and never hands out, not even to this page. */
export function browserSecrets(): Secrets {
  let key: Promise<CryptoKey> | undefined
  const theKey = () => {
    key ??= findKey()
    return key
  }

  return {
    async get(name) {
      const sealed = await inDrawer<Sealed | undefined>('secrets', 'readonly', (store) =>
        store.get(nameOf(name)),
      )
      if (!sealed) return undefined
      const text = await crypto.subtle.decrypt(
        { name: 'AES-GCM', iv: sealed.iv },
        await theKey(),
        sealed.text,
      )
      return new TextDecoder().decode(text)
    },
    async set(name, value) {
      const iv = crypto.getRandomValues(new Uint8Array(12))
      const bytes = new TextEncoder().encode(value)
      const text = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, await theKey(), bytes)
      await inDrawer('secrets', 'readwrite', (store) => store.put({ iv, text }, nameOf(name)))
    },
    async remove(name) {
      await inDrawer('secrets', 'readwrite', (store) => store.delete(nameOf(name)))
    },
  }
}

async function findKey(): Promise<CryptoKey> {
  const find = () => inDrawer<CryptoKey | undefined>('secrets', 'readonly', (store) => store.get(KEY))
  const known = await find()
  if (known) return known
  const made = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
    'encrypt',
    'decrypt',
  ])
  // Another tab may have been faster: then its key counts.
  await inDrawer('secrets', 'readwrite', (store) => store.add(made, KEY)).catch(() => undefined)
  return (await find())!
}
