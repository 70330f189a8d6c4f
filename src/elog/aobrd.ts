/** Whether the day was kept under the older recorder rule, where the driver may edit recorded driving. */
export function isDateAOBRD(_day: number): boolean {
  return false
}

export function isAllELD(): boolean {
  return true
}
