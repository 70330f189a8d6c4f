import type { MediaFailure } from './media.ts'
import type { Tried } from './tried.ts'

/** Gives the text of one barcode. */
export type Scanner = { scan(): Promise<Tried<string, MediaFailure>> }
