import { notBuilt } from '../../core/notBuilt.ts'
import type { InspectionItem, LogItem } from '../../records/log/eLogData.ts'

/** Opens an inspection for a duty row. */
export async function inspectionForLog(_row: LogItem): Promise<void> {
  notBuilt('inspectionForLog')
}

/** The panel with an inspection of the shown day, from where it is removed or replaced. */
export async function showInspectionDetails(_inspection: InspectionItem, _row: LogItem): Promise<void> {
  notBuilt('showInspectionDetails')
}

/** The page on which an inspection's defects are resolved. */
export async function fieldMaintResolution(_inspection: InspectionItem, _row: LogItem): Promise<void> {
  notBuilt('fieldMaintResolution')
}
