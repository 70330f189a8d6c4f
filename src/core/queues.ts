// The tables in which a driver's work waits for the carrier. Each is declared beside its uploader and stands among the
// `queues` of its folder's `start.ts`: whoever needs all of them asks here.

export type QueueTable = {
  /** Each row names its driver in `peopleid`. */
  table: string
  /** What the driver reads of it. */
  name: string
  upload(options: { force: boolean }): Promise<unknown>
  /** How long it keeps him when he signs out. What he leaves behind waits for him. Only what has a column `waived` can be. */
  holdsHim: 'until it is sent' | 'unless waived' | 'for a minute' | 'never'
  /** How many of its rows the carrier has just refused. They wait for its support, and keep nobody longer than a minute. */
  refused?(): number
  /** By which the carrier's support names the table. */
  supportNumber?: number
  /** Columns: while the second one is empty the work goes on, and the carrier can only know that it has begun. */
  lasts?: [begins: string, ends: string]
  /** Columns that may name a stop, a location or a vehicle that was made on the phone. */
  namesMade?: string[]
  /** Columns that name its files. */
  files?: string[]
  /** Its rows name nobody: they are the signed-in driver's, and those of others wait elsewhere. */
  isPresentDrivers?: true
}

const tables = new Map<string, QueueTable>()

export function registerQueues(queues: QueueTable[]): void {
  for (const queue of queues) tables.set(queue.table, queue)
}

export const allQueues = (): QueueTable[] => [...tables.values()]

/** Which rows are driver ?1's. */
export const ofDriver = ({ isPresentDrivers }: QueueTable) => (isPresentDrivers ? '?1 = ?1' : 'peopleid = ?1')

/** Which rows of driver ?1 the carrier could have by now. */
export const isWaiting = (queue: QueueTable) =>
  [ofDriver(queue), ...(queue.lasts ? [`ifnull(${queue.lasts[1]}, '') <> ''`] : [])].join(' AND ')
