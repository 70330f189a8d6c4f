import { record } from '../core/record.ts'
import { specialExemption } from '../records/log/specialExemption.ts'

/** Whether the driver has switched the carrier's own exemption on. */
const chosen = record(() => ({ isOn: false }))

/** The carrier has defined one. */
export const isSpecialExemption = () => specialExemption.specialExemptionDesc !== ''

export const isSpecialExemptionEnabled = () => isSpecialExemption() && chosen.isOn

export function setSpecialExemption(isOn: boolean): void {
  chosen.isOn = isOn
}
