import { once } from '../../once.ts'
import type { Databases, OpenFailure, SqlFailure, SqlResult, Statement } from '../../storage/database.ts'
import { done, refused, type Tried } from '../../tried.ts'
import { type Ask, askInOrder } from './askInOrder.ts'
import { beginNewDirectory } from './databaseFiles.ts'

/** Each database lives in a worker of its own, which holds its files as long as it lives, and is replaced when it ends. */
export function browserDatabases(): Databases {
  const connections = new Map<string, () => Promise<Ask>>()

  function connect(name: string): Promise<Tried<Ask, OpenFailure>> {
    const connection = connections.get(name) ?? once((ended) => openInWorker(name, ended))
    connections.set(name, connection)
    return connection().then(done, (fault) => refused(fault.cause ?? 'failed', fault.message))
  }

  return {
    async open(name) {
      const opened = await connect(name)
      if (!opened.ok) return opened
      return done({
        async transact(statements) {
          const message = statements.map(plain)
          const connected = await connect(name)
          if (!connected.ok) return refused('failed', connected.detail)
          return connected.value<SqlResult[], SqlFailure>(message)
        },
      })
    },
    setAside: beginNewDirectory,
  }
}

/** A caller's list may belong to a reactive record, which can't be sent as it is. */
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
  // Asked of the browser, so that it doesn't clear the log away when the phone runs out of space.
  navigator.storage?.persist()
  return ask
}
