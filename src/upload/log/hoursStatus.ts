import { new2020Rules } from '../../config/facts/ruleChoices.ts'
import { configNumber } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { CANADIAN_RULES, type RuleCountry, US_RULES } from '../../core/cycles.ts'
import { formatDate, msToHHMM } from '../../core/time/dateTexts.ts'
import { isShownViolation } from '../../hos/exemptions/exemptions.ts'
import { exemptionText } from '../../manifest/sources/agExemptText.ts'
import { agExemption } from '../../records/log/agExemption.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { type HoursLeft, hoursLeft } from '../../records/log/hoursLeft.ts'

/** The selection "Alberta Provincial". The office is told that it needs no cycle hours. */
const NO_CANADIAN_CYCLE = 8
/** Sent for an unknown distance. */
const NO_DISTANCE = 99999999

/** The driver's hours as the office sees them: seven texts, each with a "|" behind it. */
export function hoursStatus(): string {
  const { us, canadian } = hoursLeft
  const parts = [
    usHours(us),
    canadianHours(canadian),
    lastReset(us),
    lastReset(canadian),
    violationsOf(US_RULES),
    violationsOf(CANADIAN_RULES),
    agricultureDistance(),
  ]
  return parts.map((part) => `${part}|`).join('')
}

/** Unknown hours are sent as 0:00: the server knows no other form for them. */
const time = (ms = 0) => msToHHMM(ms)

const drive = (hours: HoursLeft) => `Drive hours remaining:  ${time(hours.driveHoursRemaining)}`
const shift = (hours: HoursLeft) => `Shift hours remaining: ${time(hours.shiftHoursRemaining)}`
const cycle = (hours: HoursLeft) => `Cycle hours remaining: ${time(hours.cycleHoursRemaining)}`

function usHours(hours: HoursLeft): string {
  // Called before `nextBreak`, as it sets `currExempt`: an exempt driver needs no break.
  const exemption = build.agriculture ? [exemptionText()] : []
  return [drive(hours), shift(hours), cycle(hours), ...nextBreak(), ...exemption].join(', ')
}

function nextBreak(): string[] {
  if (!hoursLeft.nextBreak || agExemption.currExempt) return []
  return new2020Rules()
    ? [`Driving time remaining before required break ${time(hoursLeft.nextBreak)}`]
    : [`Required break before driving after ${formatDate(hoursLeft.nextBreak, 'hh:mm AM')}`]
}

function canadianHours(hours: HoursLeft): string {
  const isFree = configNumber('CANADA_CYCLE_SELECTION') === NO_CANADIAN_CYCLE
  return [drive(hours), shift(hours), isFree ? 'Cycle hours not required' : cycle(hours)].join(', ')
}

const lastReset = ({ lastCycleReset }: HoursLeft) =>
  lastCycleReset ? `Last Cycle Reset: ${formatDate(lastCycleReset, 'MM/DD/YYYY HH:mm:ss')}` : ''

const violationsOf = (country: RuleCountry) =>
  eLogData.currentDayViolations
    .filter((violation) => violation.country === country && isShownViolation(violation))
    .map(({ desc }) => desc)
    .join(',')

/** How far the driver may still go from today's agriculture source, and where that lies. */
function agricultureDistance(): string {
  const { agDist = NO_DISTANCE, source } = agExemption
  const { lat = '', lon = '', at = '', name = '', jobId = '' } = source ?? {}
  // The server has a seventh field, which the app leaves empty.
  const agDistSrc = ''
  return [agDist, lat, lon, at, name.replace(/[,|]/g, ' '), jobId, agDistSrc].join(',')
}
