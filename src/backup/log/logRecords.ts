import type { NewElogRow } from '../../records/log/elogRow.ts'

/** A row of the log as a file tells it, with what a driver wants to read beside it. */
export type LogRecord = NewElogRow & { waitTime: string; assetName: string }

/** Records that stand together in the file and belong to one log day. */
export type LogDay = { logDate: number; recs: LogRecord[] }
