import { once } from '../../once.ts'

/** Small things that outlive the page, each under a key of its drawer. */
export type Drawer = 'secrets' | 'tracker' | 'positions'

const DRAWERS: Drawer[] = ['secrets', 'tracker', 'positions']

/** Missing from TypeScript's own list, and from some browsers. */
declare global {
  interface Navigator {
    storageBuckets?: {
      open(name: string, wish: { persisted: boolean }): Promise<{ indexedDB: IDBFactory }>
      delete(name: string): Promise<void>
    }
  }
}

const SPARE = 'spare'

export type LocalStore = ReturnType<typeof localStore>

/** A browser throws all of it away when it finds fault with its files, as it may after it was killed. */
export const inDrawer = localStore(async () => indexedDB)

/** Held on to: once the browser has collected a bucket, no request to its store ever ends. */
let bucket: { indexedDB: IDBFactory }

/** Has files of its own, so it doesn't share that fate. Fails in a browser that has only one store. */
export const inSpareDrawer = localStore(async () => {
  if (!navigator.storageBuckets) throw new Error('This browser has no second store')
  bucket = await navigator.storageBuckets.open(SPARE, { persisted: true })
  return bucket.indexedDB
})

export const dropSpareStore = async () => navigator.storageBuckets?.delete(SPARE)

function localStore(find: () => Promise<IDBFactory>) {
  const database = once(async (forget) => {
    const opening = (await find()).open('phone', 1)
    opening.onupgradeneeded = () => {
      for (const name of DRAWERS) opening.result.createObjectStore(name, { autoIncrement: true })
    }
    const opened = await result(opening)
    // By the browser, when its storage is cleared or breaks.
    opened.onclose = forget
    return opened
  })

  return async <Value>(
    drawer: Drawer,
    mode: IDBTransactionMode,
    act: (store: IDBObjectStore) => IDBRequest<Value>,
  ): Promise<Value> => {
    const transaction = (await database()).transaction(drawer, mode, { durability: 'strict' })
    const value = await result(act(transaction.objectStore(drawer)))
    if (mode === 'readwrite') await stored(transaction)
    return value
  }
}

const result = <Value>(request: IDBRequest<Value>) =>
  new Promise<Value>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })

const stored = (transaction: IDBTransaction) =>
  new Promise((resolve, reject) => {
    transaction.oncomplete = resolve
    transaction.onabort = () => reject(transaction.error)
  })
