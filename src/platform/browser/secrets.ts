import type { Secrets } from '../secrets.ts'
import { sealedDrawer } from './sealedDrawer.ts'

export function browserSecrets(): Secrets {
  const drawer = sealedDrawer('secrets')
  // The key that seals them lies beside them, under a name without a prefix.
  const nameOf = (key: string) => `secret ${key}`
  return {
    get: (key) => drawer.get(nameOf(key)),
    set: (key, value) => drawer.put(value, nameOf(key)),
    remove: (key) => drawer.remove(nameOf(key)),
  }
}
