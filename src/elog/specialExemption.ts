import { BY_EXEMPTION, duty, IN_PERSONAL_CONVEYANCE } from '../records/log/duty.ts'
import { specialExemption } from '../records/log/specialExemption.ts'

/** Whether the carrier has defined an exemption of its own. */
export const isSpecialExemption = () => specialExemption.specialExemptionDesc !== ''

/** Whether the driver has switched it on. */
export const isSpecialExemptionEnabled = () =>
  isSpecialExemption() && duty.moveType === IN_PERSONAL_CONVEYANCE && duty.moveOrigin === BY_EXEMPTION
