import { notBuilt } from '../../core/notBuilt.ts'
import type { LogItem } from '../../records/log/eLogData.ts'

/** The panel in which the driver corrects a row's odometer. */
export async function editDutyOdometer(_row: LogItem): Promise<void> {
  notBuilt('editDutyOdometer')
}
