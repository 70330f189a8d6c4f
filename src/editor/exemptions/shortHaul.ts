/*
 * Sets or clears the 16-hour exception on the duty rows of the shown day, and leads the driver to
 * the list of reporting locations. Setting may ask up to two questions, and each one he agrees to
 * becomes an audit text that goes into the same day edit as the changed rows. Clearing asks
 * nothing. The way to the list may first offer to turn the short-haul setting on, and it ends
 * there if he declines.
 */
import { isShortHaul100Exemption } from '../../config/facts/ruleChoices.ts'
import { setConfigSettingsStr } from '../../config/settings.ts'
import { confirmMessage } from '../../core/screen/prompts/messages.ts'
import { dayDelta, setToMidnightTz, todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { readDay } from '../../elog/changeDay.ts'
import { APP_EVENT, AUDIT_NOTE, eldEdit, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { getAuthority, setAuthority } from '../../elog/rows/authority.ts'
import { type DayRow, isDutyRow, planTo } from '../../elog/rows/dayRows.ts'
import { hasNote, SHORT_HAUL_16, withNote } from '../../elog/rows/notes.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { getViolations } from '../../hos/violations.ts'
import { text } from '../../i18n/text.ts'
import { lte } from '../../records/carrier/lte.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { type ElogRow, SIXTEEN_HOUR_DAY } from '../../records/log/elogRow.ts'
import { hoursLeft } from '../../records/log/hoursLeft.ts'
import { showSourceList } from '../sources/showSources.ts'
import { radiusNumber } from './airMiles.ts'
import { editDay, tellLocked } from './editDay.ts'

const TITLE = '16 HOUR SHORT-HAUL'
/**
 * Counted back from the edited day: for the 10th, the search begins on the 5th.
 */
const DAYS_BETWEEN = 5

/** Sets or clears the shown day's 16-hour exception. */
export async function setShortHaul16(value: typeof SIXTEEN_HOUR_DAY | ''): Promise<void> {
  // Kept in a constant, because another day may be shown by the time the questions are answered.
  // The edit and the violations then still concern the day he was asked about.
  const day = eLogData.currentLogDate
  if (eLogData.logIsSigned) return tellLocked()
  // An empty array is truthy, so clearing, or setting without a question to ask, goes on with no
  // audit texts. Only undefined, which stands for a cancelled question, ends the call on the next
  // line.
  const agreed = value === SIXTEEN_HOUR_DAY ? await askForSixteenHours(day) : []
  if (!agreed) return
  const alongside = agreed.map((text) =>
    eldEdit(`${text} for ${formatDate(day, 'MM/DD/YYYY HH:mm')}`, { type: AUDIT_NOTE }),
  )
  const change = (rows: ElogRow[]) => planTo(rows, rows.map(withSixteenHours(value)))
  if (await editDay(day, change, { alongside })) await getViolations(day, { force: true })
}

/** Audit texts of what the driver has confirmed. Undefined if he cancels. */
async function askForSixteenHours(day: number): Promise<string[] | undefined> {
  // Read before the first await, so it tells of the items that were loaded when the driver made
  // his choice.
  const isInRadius = eLogData.items.some(({ short100Exempt }) => short100Exempt)
  const agreed: string[] = []
  if (await hasOtherSixteenHourDay(day)) {
    const question =
      'You have already used a 16 hour day since your last cycle reset or in the past 5 days. Are you sure that you want to add another 16 hour day?'
    // Answers count from 1 in the order of the buttons. Anything but 1 drops the whole change,
    // even if an earlier question was agreed to.
    if ((await confirmMessage(question, TITLE, ['Yes', 'Cancel'])) !== 1) return undefined
    agreed.push('Driver added another 16 Hour day')
  }
  if (isInRadius) {
    const radius = `Short-haul ${radiusNumber()} air-mile radius`
    const question = text(
      'You cannot use both the {0} with the 16 Hour Short-Haul Exception. Would you like to continue and apply the 16 Hour Short-Haul Exemption?',
      text(radius),
    )
    if ((await confirmMessage(question, TITLE, ['Use 16 Hour Short-Haul', 'Cancel'])) !== 1) return undefined
    agreed.push(`Driver replaced ${radius} with 16 Hour Short-Haul Exception`)
  }
  return agreed
}

/** The law allows one 16-hour day in five days and in a cycle. Looks at later days, too, as the driver may edit a past one. */
async function hasOtherSixteenHourDay(day: number): Promise<boolean> {
  const { startOfCycle } = hoursLeft
  // Without a known cycle start, 0 loses in Math.max and the five days alone set the limit.
  // Otherwise the later start wins: for the 10th, with a cycle begun on the 8th, reading starts on
  // the 8th and not on the 5th.
  const cycleDay = startOfCycle ? setToMidnightTz(startOfCycle) : 0
  const from = Math.max(cycleDay, dayDelta(day, -DAYS_BETWEEN))
  const rows = await readDay(from, { lastDay: todayMidnight() })
  // The edited day itself does not count, or a note already on it would be taken for another
  // 16-hour day.
  return rows.some((row) => isDutyRow(row) && row.logdate !== day && hasNote(row.reason, SHORT_HAUL_16))
}

const withSixteenHours =
  (value: typeof SIXTEEN_HOUR_DAY | '') =>
  (row: DayRow): DayRow => {
    // Rows that are no duties, or that already have the wanted value, come back as the same
    // object. Setting twice therefore leaves a row as it is.
    if (!isDutyRow(row) || getAuthority(row.authority).long16 === value) return row
    const authority = setAuthority(row.authority, { long16: value })
    if (value === SIXTEEN_HOUR_DAY) return { ...row, authority, reason: withNote(row.reason, SHORT_HAUL_16) }
    // Clearing takes out the note with the bars around it and trims what is left, so a remark
    // before the note survives without its trailing blank.
    return { ...row, authority, reason: row.reason.replace(`|${SHORT_HAUL_16}|`, '').trim() }
  }

/** Opens the list of reporting locations. The driver switches the short-haul exemption on first. */
export async function goToShortHaulSourceList(): Promise<void> {
  if (mustWait()) return
  // The offer is made only if the setting is off and the log is unsigned. For a signed log the
  // list opens without it.
  if (!isShortHaul100Exemption() && !eLogData.logIsSigned && !(await offerShortHaul())) return
  await showSourceList()
}

async function offerShortHaul(): Promise<boolean> {
  const exemption = `Short-haul operations ${radiusNumber()} air-mile radius driver 395.1(e) exemption`
  const question = text(
    'The {0} option is not turned on in your rule settings. It is required to for automatic radius detection. Would you like to turn it on?',
    text(exemption),
  )
  // Any other answer leaves the setting alone, and false keeps the caller from opening the list.
  if ((await confirmMessage(question, 'SHORT-HAUL EXEMPTION', ['Yes', 'No'])) !== 1) return false
  await setConfigSettingsStr('SHORT_HAUL_100_EXCEPTION', 1)
  Object.assign(lte, { shortHaul100Exception: true, changes: 1 })
  await saveEldEdits(`Driver requested the ${exemption} be turned on.`, { type: APP_EVENT })
  return true
}
