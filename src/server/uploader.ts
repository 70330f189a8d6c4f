import { getPeopleID } from '../config/signIn.ts'
import { record } from '../core/record.ts'
import { timeSince } from '../core/time/timeSince.ts'
import type { Statement } from '../platform/storage/database.ts'
import type { Tried } from '../platform/tried.ts'
import type { Reply, RequestFailure } from './request.ts'

export type Failure<Why = RequestFailure> = { why: Why; detail?: string }

/** How many batches a round sent, how many of them were acknowledged, and how many rounds the run had before it. */
export type Round = { sent: number; acknowledged: number; repeats: number }

/** One kind of rows that wait for the server. A batch is what one request carries. */
export type Queue<Batch, Why extends string = RequestFailure> = {
  /** The least time between two runs that send something, in ms. A forced run doesn't wait for it. */
  spacing?(): number
  /** The batches of one round: they set off together. */
  select(): Promise<Batch[]>
  send(batch: Batch): Promise<Tried<Reply, Why>>
  /**
   * The server said yes. Only rows of this batch leave the queue, and only while they stand as they were sent
   * (`whereUnchanged`). Answers whether it got anywhere.
   */
  acknowledge(batch: Batch, reply: Reply): Promise<boolean>
  failed?(failure: Failure<Why>, batch: Batch): void
  /** After each round: whether the next one follows at once. */
  goesOn?(round: Round): boolean | Promise<boolean>
}

export type Uploader = {
  /** Resolves when what waits now has had its turn. */
  upload(options?: { force?: boolean }): Promise<void>
  clearSpacing(): void
  /** How many batches of the last round the server answered with a no. */
  refused(): number
}

/**
 * An older copy of a row must not reach the server behind a newer one: a run ends before the next begins. However many
 * ask meanwhile, one more run follows.
 */
export function uploader<Batch, Why extends string = RequestFailure>(queue: Queue<Batch, Why>): Uploader {
  const state = record(() => ({
    running: undefined as Promise<void> | undefined,
    isAsked: false,
    isForced: false,
    lastSentAt: 0,
    refused: 0,
  }))

  async function runWhileAsked(): Promise<void> {
    // All who ask in the same breath share one run.
    await Promise.resolve()
    try {
      do {
        const { isForced } = state
        Object.assign(state, { isAsked: false, isForced: false })
        if (isForced || isDue()) await run()
      } while (state.isAsked)
    } finally {
      state.running = undefined
    }
  }

  const isDue = () => timeSince(state.lastSentAt) >= (queue.spacing?.() ?? 0)

  async function run(): Promise<void> {
    const driver = getPeopleID()
    for (let repeats = 0; ; repeats++) {
      const begunAt = Date.now()
      const batches = await queue.select()
      // These rows have nothing to do with the key of whoever has signed in meanwhile.
      if (driver !== getPeopleID()) return
      if (batches.length > 0) state.lastSentAt = begunAt
      const outcomes = await Promise.all(batches.map(deliver))
      const acknowledged = outcomes.filter((outcome) => outcome === 'acknowledged').length
      state.refused = outcomes.filter((outcome) => outcome === 'refused').length
      const round = { sent: batches.length, acknowledged, repeats }
      if (!(await queue.goesOn?.(round))) return
    }
  }

  async function deliver(batch: Batch): Promise<Why | 'acknowledged' | 'waits'> {
    const reply = await queue.send(batch)
    if (reply.ok) return (await queue.acknowledge(batch, reply.value)) ? 'acknowledged' : 'waits'
    queue.failed?.(reply, batch)
    return reply.why
  }

  return {
    upload({ force = false } = {}) {
      state.isAsked = true
      state.isForced ||= force
      state.running ??= runWhileAsked()
      return state.running
    },
    clearSpacing() {
      state.lastSentAt = 0
    },
    refused: () => state.refused,
  }
}

/**
 * An `UPDATE` or `DELETE` of a row that still holds all that was read of it, its `rowid` included. One that was changed
 * meanwhile, or has taken a deleted one's number, stays in the queue.
 */
export function whereUnchanged(change: string, row: Record<string, string | number | null>): Statement {
  const tests = Object.keys(row).map((column) => `${column} IS ?`)
  return { sql: `${change} WHERE ${tests.join(' AND ')}`, values: Object.values(row) }
}
