import { BY_EXEMPTION, duty, IN_PERSONAL_CONVEYANCE } from '../records/log/duty.ts'
import { specialExemption } from '../records/log/specialExemption.ts'

/** The carrier has defined one. */
export const isSpecialExemption = () => specialExemption.specialExemptionDesc !== ''

/** Whether the driver has switched the carrier's own exemption on. */
export const isSpecialExemptionEnabled = () =>
  isSpecialExemption() && duty.moveType === IN_PERSONAL_CONVEYANCE && duty.moveOrigin === BY_EXEMPTION
