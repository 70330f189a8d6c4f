import { once } from '../../once.ts'
import {
  type Database,
  type Databases,
  isDamage,
  type OpenFailure,
  type SqlFailure,
  type SqlResult,
  type Statement,
} from '../../storage/database.ts'
import { done, refused, type Tried } from '../../tried.ts'
import { type Ask, askInOrder } from './askInOrder.ts'
import { beginNewDirectory } from './databaseFiles.ts'

/** Each database has a worker of its own, which keeps the files open. If a worker ends, the next transaction starts another. */
export function browserDatabases(): Databases {
  const connections = new Map<string, () => Promise<Ask>>()

  function connect(name: string): Promise<Tried<Ask, OpenFailure>> {
    const connection = connections.get(name) ?? once((ended) => openInWorker(name, ended))
    connections.set(name, connection)
    return connection().then(done, (fault) => refused(fault.cause ?? 'failed', fault.message))
  }

  async function isDamaged(name: string): Promise<boolean> {
    const connected = await connect(name)
    if (!connected.ok) return isDamage(connected.detail)
    const tested = await connected.value<SqlResult[]>([{ sql: 'PRAGMA quick_check(1)' }])
    return tested.ok ? tested.value[0].rows[0].quick_check !== 'ok' : isDamage(tested.detail)
  }

  return {
    async open(name) {
      const opened = await connect(name)
      return opened.ok ? done(databaseOver(() => connect(name))) : opened
    },
    setAside: (name) =>
      // The driver may press this in two windows. The second one finds the new database, whole or in use, and leaves it alone.
      navigator.locks.request(`${name} is set aside`, async () => {
        if (await isDamaged(name)) await beginNewDirectory(name)
      }),
  }
}

const databaseOver = (connect: () => Promise<Tried<Ask, OpenFailure>>): Database => ({
  async transact(statements) {
    const message = statements.map(plain)
    const connected = await connect()
    if (!connected.ok) return refused('failed', connected.detail)
    return connected.value<SqlResult[], SqlFailure>(message)
  },
})

/** Copies the values: a list from a reactive record can't be sent to a worker. */
const plain = ({ values, ...statement }: Statement): Statement => ({
  ...statement,
  values: values && [...values],
})

async function openInWorker(name: string, ended: () => void): Promise<Ask> {
  const start = (id: string) =>
    new Worker(new URL('./databaseWorker.ts', import.meta.url), { type: 'module', name: id })
  const ask = askInOrder(start, ended)
  const opened = await ask<void, OpenFailure>(name)
  if (!opened.ok) throw new Error(opened.detail, { cause: opened.why })
  // Asks the browser not to delete the log when the phone runs out of space.
  navigator.storage?.persist()
  return ask
}
