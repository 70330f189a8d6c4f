import { new2020Rules } from '../../config/facts/ruleChoices.ts'
import { covered } from '../../core/screen/prompts/busy.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { dayMarker } from '../../elog/day/deferral.ts'
import { eldEdit } from '../../elog/events/eldEvents.ts'
import { setAuthority } from '../../elog/rows/authority.ts'
import { type DayRow, isDutyRow, planTo } from '../../elog/rows/dayRows.ts'
import { hasWaitTime } from '../../hos/exemptions/exemptions.ts'
import { shortHaulNote, withoutShortHaulNotes } from '../../hos/notes/shortHaulNotes.ts'
import { getViolations } from '../../hos/violations.ts'
import { text } from '../../i18n/text.ts'
import { type ELogData, eLogData } from '../../records/log/eLogData.ts'
import { CLAIMED_BY_HAND, NON_CDL_DAY, SHORT_HAUL_DAY } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'
import { editDay } from './editDay.ts'

/** The short-haul rule of a day: none, 395.1(e)(1), or the one for drivers without a commercial licence. */
export type ShortHaulOption = ELogData['found70']

/** Radius of 395.1(e)(1) in air miles. */
export const radiusNumber = () => (new2020Rules() ? 150 : 100)

const noteOf = (option: ShortHaulOption) => shortHaulNote(option === 1 ? 'non-CDL' : 'CDL', new2020Rules())

/** Claims the short-haul exemption for the whole shown day, even if its stops lie outside the radius. */
export async function setAllDay100MileExempt(exType: 0 | 1 = 0): Promise<void> {
  const day = eLogData.currentLogDate
  if (hasWaitTime()) {
    const refusal = text(
      'You cannot add a {0}Air Mile exemption if you log contains Waiting Time.',
      radiusNumber(),
    )
    return showMessage(refusal, 'EXEMPTION RULES', 'Ok')
  }
  const claim = (row: DayRow) => ({
    ...row,
    reason: `|${noteOf(exType)}|${withoutShortHaulNotes(row.reason)}`,
    authority: setAuthority(row.authority, { mile100ManualExemption: CLAIMED_BY_HAND }),
  })
  const note = `Set all day 100 mile Exemption for ${formatDate(day, 'MM/DD/YYYY')}`
  if (await claimRadius(day, exType, claim, note)) await getViolations(day, { force: true })
}

/** Removes the short-haul exemption from the shown day, whichever way the driver claimed it. */
export async function clearAllDay100MileExempt(): Promise<void> {
  const day = eLogData.currentLogDate
  const clear = (row: DayRow) => ({
    ...row,
    reason: withoutShortHaulNotes(row.reason),
    authority: setAuthority(row.authority, { mile100ManualExemption: '' }),
  })
  const text = `Clear all day ${radiusNumber()} mile Exemption for ${formatDate(day, 'MM/DD/YYYY')}`
  await covered('Calculating . . .', async () => {
    if (await claimRadius(day, -1, clear, text)) await getViolations(day, { force: true })
  })
}

const claimRadius = (
  day: number,
  option: ShortHaulOption,
  change: (row: DayRow) => DayRow,
  text: string,
): Promise<boolean> =>
  editDay(day, (rows) => planTo(rows, mapDuties(withOption(rows, day, option), change)), {
    alongside: [eldEdit(text, { logDate: day })],
  })

/** Stores the driver's choice. The rules then write the exemption's note on the day's duties, or remove it if there is no option. */
export const setShortHaulOption = (day: number, option: ShortHaulOption): Promise<boolean> =>
  editDay(day, (rows) => {
    const chosen = withOption(rows, day, option)
    const clear = (row: DayRow) => ({ ...row, reason: withoutShortHaulNotes(row.reason) })
    return planTo(rows, option === -1 ? mapDuties(chosen, clear) : chosen)
  })

function withOption(rows: DayRow[], day: number, option: ShortHaulOption): DayRow[] {
  const others = rows.filter(({ status }) => status !== SHORT_HAUL_DAY && status !== NON_CDL_DAY)
  if (option === -1) return others
  const status = SHORT_HAUL_DAY + option
  const marker = { ...dayMarker(status, day), assetid: routeData.routeTractorID }
  return [...others, rows.find((row) => row.status === status) ?? marker]
}

const mapDuties = (rows: DayRow[], change: (row: DayRow) => DayRow) =>
  rows.map((row) => (isDutyRow(row) ? change(row) : row))
