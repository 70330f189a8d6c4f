import type { Database } from '../../src/platform/database.ts'

export type Life = ReturnType<typeof newLife>

export const never = () => new Promise<never>(() => undefined)

/** One run of the app. It is killed in the middle of a transaction, and never hears whether that was stored. */
export function newLife() {
  let left = Infinity
  let storesLast = false

  const life = {
    diedAt: undefined as number | undefined,
    isDead: () => life.diedAt !== undefined,
    isDoomed: () => left < Infinity,
    endsAfter(transactions: number, last: 'stored' | 'lost'): void {
      left = transactions
      storesLast = last === 'stored'
    },
    ends(): void {
      life.diedAt ??= Date.now()
    },
    /** The database as this run sees it. */
    over: (stored: Database): Database => ({
      async transact(statements) {
        if (life.isDead()) return never()
        if (--left > 0) return stored.transact(statements)
        life.ends()
        if (storesLast) await stored.transact(statements)
        return never()
      },
    }),
  }
  return life
}
