import { once } from '../../once.ts'

/** Small things that must outlive the page are stored in drawers, each under a key. */
export type Drawer = 'secrets' | 'tracker' | 'positions'

const DRAWERS: Drawer[] = ['secrets', 'tracker', 'positions']

/** TypeScript doesn't know these yet, nor do some browsers. */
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

/** The browser's usual store. If its files are damaged, as after a kill, a browser throws all of it away. */
export const inDrawer = localStore(async () => indexedDB)

/** Must stay referenced: after its garbage collection, no request to the store would ever end. */
let bucket: { indexedDB: IDBFactory }

/** A second store with files of its own, which survives such a loss. Fails in a browser that has only one store. */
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
    // The browser closes it when its storage is cleared or breaks. The next access opens it again.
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
