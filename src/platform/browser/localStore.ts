/*
 * Keeps values in an IndexedDB database with one object store for each drawer. Each call runs a
 * single request in a transaction of its own, and a write resolves only when that transaction is
 * complete.
 */
import { once } from '../once.ts'

/** Small things that outlive the page, each under a key of its drawer. */
export type Drawer = 'secrets' | 'tracker' | 'positions'

const DRAWERS: Drawer[] = ['secrets', 'tracker', 'positions']

const database = once(async (forget) => {
  const opening = indexedDB.open('phone', 1)
  opening.onupgradeneeded = () => {
    // Runs only when the database is new or its version rises, so a further drawer needs a higher
    // number in the open call too. A value put without a key gets a counted one.
    for (const name of DRAWERS) opening.result.createObjectStore(name, { autoIncrement: true })
  }
  const opened = await result(opening)
  // By the browser, when its storage is cleared or breaks.
  opened.onclose = forget
  return opened
})

const result = <Value>(request: IDBRequest<Value>) =>
  new Promise<Value>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })

export async function inDrawer<Value>(
  drawer: Drawer,
  mode: IDBTransactionMode,
  act: (store: IDBObjectStore) => IDBRequest<Value>,
): Promise<Value> {
  const transaction = (await database()).transaction(drawer, mode, { durability: 'strict' })
  const value = await result(act(transaction.objectStore(drawer)))
  // A request can succeed and its transaction still abort, for example when the disk is full.
  if (mode === 'readwrite') await stored(transaction)
  return value
}

const stored = (transaction: IDBTransaction) =>
  new Promise((resolve, reject) => {
    transaction.oncomplete = resolve
    transaction.onabort = () => reject(transaction.error)
  })
