// The tables in which a driver's work waits until the carrier has it. Each is declared beside its uploader and listed in the
// `queues` of its folder's `start.ts`. Sign-out, home page and support, which need all of them, call `allQueues`.

export type QueueTable = {
  /** Its rows name their driver in `peopleid`, unless `isPresentDrivers`. */
  table: string
  /** What waits, in the driver's words: "Photos". */
  name: string
  upload(options: { force: boolean }): Promise<unknown>
  /**
   * Whether the driver can sign out while rows wait. 'for a minute': once the app has tried to send them for so long. 'unless waived':
   * only if the office lets him go, or if he has had to leave them behind before, which the table's column `waived` tells. Rows that he
   * leaves wait on the phone until he signs in again.
   */
  holdsDriver: 'until it is sent' | 'unless waived' | 'for a minute' | 'never'
  /** The SQL condition for rows that wait for no other queue. The others hold the driver for a minute. */
  isReady?: string
  /** How many rows the carrier has just refused. They wait for its support, and hold up a sign-out for a minute at most. */
  refused?(): number
  /** The carrier's support names the table by this number. */
  supportNumber?: number
  /** For work that takes time: the columns of its begin and end. Until it has ended, the carrier is told only that it has begun. */
  lasts?: [begins: string, ends: string]
  /** Columns with ids of stops, locations or vehicles that the driver may have made on the phone, and the carrier doesn't know yet. */
  localIDsIn?: string[]
  /** Columns that hold the names of files which go with the row. */
  files?: string[]
  /** The rows have no `peopleid`: all are the signed-in driver's. What other drivers have left waits in another place. */
  isPresentDrivers?: true
}

const tables = new Map<string, QueueTable>()

export function registerQueues(queues: QueueTable[]): void {
  for (const queue of queues) tables.set(queue.table, queue)
}

export const allQueues = (): QueueTable[] => [...tables.values()]

/** The SQL condition for the rows of driver ?1. SQL refuses a bound value that no condition uses, hence `?1 = ?1`. */
export const ofDriver = ({ isPresentDrivers }: QueueTable) => (isPresentDrivers ? '?1 = ?1' : 'peopleid = ?1')

/** The SQL condition for those rows of driver ?1 that are complete, and could have been sent. */
export const isWaiting = (queue: QueueTable) =>
  [ofDriver(queue), ...(queue.lasts ? [`ifnull(${queue.lasts[1]}, '') <> ''`] : [])].join(' AND ')
