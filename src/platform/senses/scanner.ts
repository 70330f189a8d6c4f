import type { Tried } from '../tried.ts'
import type { MediaFailure } from './media.ts'

/** Reads one barcode with the camera, and returns its text. */
export type Scanner = { scan(): Promise<Tried<string, MediaFailure>> }
