// The carrier's official who confirms what a driver may not decide alone. Written by editor/ and login/.
import { record } from '../../core/record.ts'

export const safetyOfficial = record(() => ({
  /** His signature for the running confirmation, as a data URL; empty without one. */
  base64Image: '',
}))
