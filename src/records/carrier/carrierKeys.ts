// The carrier's secrets. Never store or log them: they live in memory only. Written by server/ and jobs/.
import { record } from '../../core/record.ts'

/** Empty until the server has sent them. */
export const carrierKeys = record(() => ({
  /** Opens the carrier's web pages. */
  CompanyKey: '',
}))
