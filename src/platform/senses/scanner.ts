import type { Tried } from '../tried.ts'
import type { MediaFailure } from './media.ts'

/** Gives the text of one barcode. */
export type Scanner = { scan(): Promise<Tried<string, MediaFailure>> }
