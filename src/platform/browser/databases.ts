import type { Database, Databases, SqlFailure, SqlResult } from '../database.ts'
import { done, type Tried } from '../tried.ts'
import { askInOrder } from './askInOrder.ts'

/** Each database lives in a worker of its own, which holds its files as long as the page lives. */
export function browserDatabases(): Databases {
  const opened = new Map<string, Promise<Tried<Database, 'failed'>>>()
  return {
    async open(name) {
      const opening = opened.get(name) ?? openInWorker(name)
      opened.set(name, opening)
      const database = await opening
      if (!database.ok) opened.delete(name)
      return database
    },
  }
}

async function openInWorker(name: string): Promise<Tried<Database, 'failed'>> {
  const worker = new Worker(new URL('../sqlite/worker.ts', import.meta.url), { type: 'module' })
  const ask = askInOrder(worker)
  const opened = await ask<void, 'failed'>(name)
  if (!opened.ok) {
    worker.terminate()
    return opened
  }
  return done({
    transact: (statements) =>
      // A caller's list may belong to a reactive record, which can't be sent as it is.
      ask<SqlResult[], SqlFailure>(
        statements.map(({ values, ...statement }) => ({ ...statement, values: values && [...values] })),
      ),
  })
}
