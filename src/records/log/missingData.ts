// What an officer would miss in today's log. Written by recording/ only.
import { record } from '../../core/record.ts'
import type { PageName } from '../../core/screen/pages/pageNames.ts'

export type InspectionIssue = {
  title: string
  msg: string
  /** What the driver can do about it. */
  advice?: string
  /** The page on which the driver can enter it. None if only his carrier can. */
  fixPage?: PageName
}

export const missingData = record<{
  inspectionIssues: InspectionIssue[]
  /** The driver is entering it: no need to remind him. */
  skipMissingCheck: boolean
}>(() => ({ inspectionIssues: [], skipMissingCheck: false }))
