// What a roadside inspection would miss in today's record. Written by recording/ only.
import { record } from '../../core/record.ts'
import type { PageName } from '../../core/screen/pages/pageNames.ts'

export type InspectionIssue = {
  title: string
  msg: string
  /** Where the driver enters it; none for what only his carrier can. */
  fixPage?: PageName
}

export const missingData = record<{
  inspectionIssues: InspectionIssue[]
  /** While the driver is about to enter it. */
  skipMissingCheck: boolean
}>(() => ({ inspectionIssues: [], skipMissingCheck: false }))
