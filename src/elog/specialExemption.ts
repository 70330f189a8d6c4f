import { record } from '../core/record.ts'
import { eLogData } from '../records/log/eLogData.ts'
import { specialExemption } from '../records/log/specialExemption.ts'

/** Whether the driver has switched the carrier's own exemption on. */
const chosen = record(() => ({ isOn: false }))

/** The carrier has defined one. */
export const isSpecialExemption = () => specialExemption.specialExemptionDesc !== ''

/** A duty of the shown day has its note. */
export const hasSpecialExemption = () =>
  isSpecialExemption() &&
  eLogData.items.some(({ reason }) => reason.includes(specialExemption.specialExemptionDesc))

export const isSpecialExemptionEnabled = () => isSpecialExemption() && chosen.isOn

export function setSpecialExemption(isOn: boolean): void {
  chosen.isOn = isOn
}
