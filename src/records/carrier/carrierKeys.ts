// The carrier's secrets, which live in memory only: never stored, never logged. Written by server/ and jobs/.
import { record } from '../../core/record.ts'

/** Empty until the server has sent them. */
export const carrierKeys = record(() => ({
  /** Opens the carrier's web pages. */
  CompanyKey: '',
}))
