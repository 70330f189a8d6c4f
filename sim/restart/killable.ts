import type { Database, Statement } from '../../src/platform/storage/database.ts'
import { refused } from '../../src/platform/tried.ts'

export type Life = ReturnType<typeof newLife>

export const never = () => new Promise<never>(() => undefined)

/**
 * One run of the app, which a test can kill in the middle of a transaction. The app never hears whether that was stored.
 */
export function newLife() {
  let left = Infinity
  let storesLast = false
  let refusals = 0
  let refusedTable = ''
  let diedAt: number | undefined

  const life = {
    isDead: () => diedAt !== undefined,
    isDoomed: () => left < Infinity,
    endsAfter(transactions: number, last: 'stored' | 'lost'): void {
      left = transactions
      storesLast = last === 'stored'
    },
    /**
     * The phone is full: it can be read, but refuses the next `count` writes. With `table`, only those whose SQL names it.
     */
    refusesWrites(count: number, table = ''): void {
      refusals = count
      refusedTable = table
    },
    /** Kills the app, unless it is dead already. Answers with the time of its death. */
    ends(): number {
      diedAt ??= Date.now()
      return diedAt
    },
    /** The database as this run sees it. */
    over: (stored: Database): Database => ({
      async transact(statements) {
        if (life.isDead()) return never()
        const isRefused = ({ sql }: Statement) => !/^\s*SELECT/.test(sql) && sql.includes(refusedTable)
        if (refusals > 0 && statements.some(isRefused)) {
          refusals--
          return refused('failed', 'database or disk is full')
        }
        if (--left > 0) return stored.transact(statements)
        life.ends()
        if (storesLast) await stored.transact(statements)
        return never()
      },
    }),
  }
  return life
}
