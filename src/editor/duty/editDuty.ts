import { notBuilt } from '../../core/notBuilt.ts'

export type DutyToEdit = { startTime: number; endTime: number; city?: string; state?: string }

/** Opens the duty edit page for a row of the shown day, or for the time that a finger was held on, once the driver may edit it. */
export async function editDutyStatus(_row: DutyToEdit): Promise<void> {
  notBuilt('editDutyStatus')
}
