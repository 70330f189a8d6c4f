import { getPeopleID } from '../config/signIn.ts'
import { record } from '../core/record.ts'
import { timeSince } from '../core/time/timeSince.ts'
import type { Statement } from '../platform/storage/database.ts'
import type { Tried } from '../platform/tried.ts'
import type { Reply, RequestFailure } from './request.ts'

export type Failure<Why = RequestFailure> = { why: Why; detail?: string }

/** `sent` and `acknowledged` count a round's batches, `repeats` the rounds before it in the same run. */
export type Round = { sent: number; acknowledged: number; repeats: number }

/** How one kind of waiting rows is sent. A batch holds the rows of one request. */
export type Queue<Batch, Why extends string = RequestFailure> = {
  /** In ms. At least so much time lies between two runs that send something, unless a run is forced. */
  spacing?(): number
  /** For large files: on a weak line, several at once would all run out of time, again and again. */
  oneByOne?: true
  /** Reads the batches of the next round. Unless they go one by one, all of them are sent at the same time. */
  select(): Promise<Batch[]>
  send(batch: Batch): Promise<Tried<Reply, Why>>
  /**
   * Called when the server has taken a batch, to remove its rows from the queue. A row that has changed since it was sent must stay: use
   * `whereUnchanged`. Returns whether any row could be removed.
   */
  acknowledge(batch: Batch, reply: Reply): Promise<boolean>
  failed?(failure: Failure<Why>, batch: Batch): void
  /** Called after each round. If it returns true, the next one follows at once. */
  goesOn?(round: Round): boolean | Promise<boolean>
}

export type Uploader = {
  /** Resolves when everything that waits now has been tried, or if it is too soon for that (`spacing`). */
  upload(options?: { force?: boolean }): Promise<void>
  clearSpacing(): void
  /** How many batches of the last round the server has refused. */
  refused(): number
}

/**
 * Sends a queue. A run ends before the next one begins, so that an older copy of a row never reaches the server after a newer one. Any
 * number of calls during a run lead to a single run after it.
 */
export function uploader<Batch, Why extends string = RequestFailure>(queue: Queue<Batch, Why>): Uploader {
  type Outcome = Why | 'acknowledged' | 'waits'
  const state = record(() => ({
    running: undefined as Promise<void> | undefined,
    isAsked: false,
    isForced: false,
    lastSentAt: 0,
    refused: 0,
  }))

  async function runWhileAsked(): Promise<void> {
    // Calls that come directly one after the other share one run.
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
      // Another driver has signed in meanwhile: these rows mustn't be sent with his key.
      if (driver !== getPeopleID()) return
      if (batches.length > 0) state.lastSentAt = begunAt
      const outcomes = await (queue.oneByOne ? deliverInTurn(batches) : Promise.all(batches.map(deliver)))
      const acknowledged = outcomes.filter((outcome) => outcome === 'acknowledged').length
      state.refused = outcomes.filter((outcome) => outcome === 'refused').length
      const round = { sent: batches.length, acknowledged, repeats }
      if (!(await queue.goesOn?.(round))) return
    }
  }

  async function deliverInTurn(batches: Batch[]): Promise<Outcome[]> {
    const driver = getPeopleID()
    const outcomes: Outcome[] = []
    for (const batch of batches) if (driver === getPeopleID()) outcomes.push(await deliver(batch))
    return outcomes
  }

  async function deliver(batch: Batch): Promise<Outcome> {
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
 * An UPDATE or DELETE that only hits the row if all its columns, `rowid` included, are as they were read. A row that was changed while it
 * was sent stays in the queue, as does a new one that has got the `rowid` of a deleted one.
 */
export function whereUnchanged(change: string, row: Record<string, string | number | null>): Statement {
  const tests = Object.keys(row).map((column) => `${column} IS ?`)
  return { sql: `${change} WHERE ${tests.join(' AND ')}`, values: Object.values(row) }
}
