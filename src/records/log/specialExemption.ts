// An exemption of the carrier's own, which takes the place of personal conveyance. Written by server/ only.
import { record } from '../../core/record.ts'

/** Both empty if the carrier has none. */
export const specialExemption = record(() => ({
  specialExemptionDesc: '',
  specialExemptionButton: '',
}))
