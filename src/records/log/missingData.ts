// What a roadside inspection would miss in today's record. Written by recording/ only.
import { record } from '../../core/record.ts'

export type InspectionIssue = {
  title: string
  msg: string
  /** Opens the page where the driver enters it. */
  fix?: () => void
}

export const missingData = record<{
  inspectionIssues: InspectionIssue[]
  /** While the driver is about to enter it. */
  skipMissingCheck: boolean
}>(() => ({ inspectionIssues: [], skipMissingCheck: false }))
