import { cleanKeepCRLF } from '../../core/text/texts.ts'
import { defectsOf } from './defects.ts'
import type { InspectionForm } from './form.ts'

export const US_CONDITIONS = [
  'Acceptable: Vehicle can be driven',
  'Requires Attention: Mechanic in the next 30 days',
  'Requires Immediate Attention: Should not be driven',
] as const
export const CANADIAN_CONDITIONS = ['No Defects Found', 'Minor Defects Found', 'Major Defects Found'] as const

const MUST_STAND = /(Should not be driven|Major Defects Found)\s*$/
/** Whether a vehicle may not be driven, by the comment of its inspection. The carrier's copy of the comment will do, too. */
export const mustStand = (comment: string) => MUST_STAND.test(comment)

/** In Canada, a repair is told by an inspection of its own. */
export const tellsRepair = (comment: string) => comment.startsWith('Resolution')

export type Report = { remarks: string; defects: string[]; condition: string }

/**
 * Takes a text of `commentOf` apart again. The carrier hands it back without its colons. A text of any other form
 * counts as a remark.
 */
export function reportOf(comment: string): Report {
  const lines = comment.split(/\r?\n/).map((line) => line.trim())
  const place = (heading: string) => {
    const found = lines.findIndex((line) => line.startsWith(heading))
    return found < 0 ? lines.length : found
  }
  const [defects, condition] = [
    place('Check List Items that Need Repair'),
    place('Vehicle Condition Post Inspection'),
  ]
  const written = lines
    .slice(condition + 1)
    .join(' ')
    .trim()
  const plain = (text: string) => text.replace(':', '')
  return {
    remarks: lines.slice(0, Math.min(defects, condition)).join('\n').trim(),
    defects: lines.slice(defects + 1, condition).filter(Boolean),
    condition:
      [...US_CONDITIONS, ...CANADIAN_CONDITIONS].find((one) => plain(one) === plain(written)) ?? written,
  }
}

const BOTH = 3
export const isCanadianForm = ({ assetType }: Pick<InspectionForm, 'assetType'>) => assetType === BOTH

const SCHEDULE = 'This vehicle has been inspected to Schedule 1, 2 or 3 as applicable\n\n'

/** The inspection as text, for the officer. His view of the log finds the defects between the two headings. */
export function commentOf(form: InspectionForm): string {
  const entered = cleanKeepCRLF(form.comments)
  const remarks = isCanadianForm(form)
    ? `${form.resolutionPage ? 'Resolution:\n\n' : ''}${SCHEDULE}${entered}`
    : entered
  const conditions = isCanadianForm(form) ? CANADIAN_CONDITIONS : US_CONDITIONS
  return [
    remarks && `${remarks}\n`,
    defectBlock(form),
    `Vehicle Condition Post Inspection:\n  ${conditions[form.postInspection ?? 0]}`,
  ].join('')
}

function defectBlock(form: InspectionForm): string {
  const lines = defectsOf(form).map(({ name }) => `  ${name}\n`)
  if (lines.length === 0) return ''
  return `\n\nCheck List Items that Need Repair ----------\n${lines.join('')}\n`
}
