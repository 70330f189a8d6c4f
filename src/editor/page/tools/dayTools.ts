/*
 * Holds the menu entries by which the driver declares things for the shown day, and the switch
 * between US and Canadian rules. Each entry carries its action, and may carry a condition and a
 * note with the present choice; logTools.ts filters the list by the conditions. rulesInForce
 * supplies the note for the rules entry, and toggleRuleCountry changes what it tells.
 */
import {
  chosenCycle,
  isAlbertaRules,
  isCanadian,
  isCanadianRuleSet,
  isExempt,
  isShortHaulExemption,
  usualCycle,
} from '../../../config/facts/ruleChoices.ts'
import { configNumber } from '../../../config/settings.ts'
import { build, isShortHaulFreight } from '../../../core/build.ts'
import { CANADIAN_RULES, canadianCycleType, northNote, US_RULES } from '../../../core/cycles.ts'
import { translate } from '../../../core/text/translate.ts'
import { mustWait } from '../../../engine/motion/motionGate.ts'
import { isDayShortHaul16 } from '../../../hos/exemptions/exemptions.ts'
import { setCurrentCountryRules } from '../../../hos/rules/switchCountry.ts'
import { getViolations } from '../../../hos/violations.ts'
import { text } from '../../../i18n/text.ts'
import { phone } from '../../../platform/phone.ts'
import { duty } from '../../../records/log/duty.ts'
import { eLogData } from '../../../records/log/eLogData.ts'
import { SIXTEEN_HOUR_DAY } from '../../../records/log/elogRow.ts'
import { lastPosition } from '../../../records/route/lastPosition.ts'
import { routeData } from '../../../records/route/routeData.ts'
import { showDeferHours } from '../../exemptions/deferral.ts'
import { goToShortHaulSourceList, setShortHaul16 } from '../../exemptions/shortHaul.ts'
import { toggleDriverRole } from '../../moves/driverRole.ts'
import { setManualMove } from '../../moves/moveType.ts'
import { goToCommoditySourceList } from '../../sources/showSources.ts'
import { isPastEdit, logIsToday } from '../days/steps.ts'
import { moveName, roleName } from '../texts.ts'
import { goToManifestUpdate, toggleAgMap } from './tools.ts'

/** `note`: the present choice, as "Normal". */
export type LogTool = { name: string; note?: () => string; act: () => unknown; isOffered?: () => unknown }

/**
 * These are functions, not values, because the driver can sign the log or turn to another day
 * while the table stays the same.
 */
const isOpen = () => !eLogData.logIsSigned
const isRecent = () => !isPastEdit()
const hasSixteenHours = () => isShortHaulExemption() && build.server40 && isRecent() && isOpen()

/** The first part of "More": what the driver can declare for the shown day. */
export const DAY_TOOLS: LogTool[] = [
  { name: 'Manifest', act: goToManifestUpdate, isOffered: isOpen },
  {
    name: 'Move Type',
    // Read when the menu asks for it, so the note follows a change of the move type.
    note: () => moveName(duty.moveType),
    act: setManualMove,
    // A move type can be set only for today, and not while the co-driver's role is the non-driving
    // one.
    isOffered: () => logIsToday() && !routeData.coDriverNotDriving,
  },
  {
    name: 'Role',
    note: roleName,
    act: toggleDriverRole,
    // Any HIDE_NON_CDL_MODE other than 0 takes the entry away. A signed log doesn't.
    isOffered: () => isRecent() && configNumber('HIDE_NON_CDL_MODE') === 0,
  },
  { name: 'Driving Rules', note: rulesInForce, act: toggleRuleCountry, isOffered: isRecent },
  {
    name: 'Reporting Location',
    act: goToShortHaulSourceList,
    isOffered: () => isShortHaulFreight() && isRecent(),
  },
  {
    name: 'Commodity List',
    act: goToCommoditySourceList,
    isOffered: () => build.agriculture && isOpen() && isRecent(),
  },
  { name: 'Show Map', act: toggleAgMap, isOffered: () => build.agriculture && isRecent() },
  {
    name: '16 Hr Short-Haul',
    act: () => setShortHaul16(SIXTEEN_HOUR_DAY),
    // The counterpart of "Clear 16-Hr": isDayShortHaul16 decides which of the two is offered, and
    // neither is once the log is signed.
    isOffered: () => hasSixteenHours() && !isDayShortHaul16(),
  },
  {
    name: 'Clear 16-Hr',
    act: () => setShortHaul16(''),
    isOffered: () => hasSixteenHours() && isDayShortHaul16(),
  },
  {
    name: 'Defer Off-Duty',
    act: showDeferHours,
    // Both counts must be 0: the day has neither received hours nor deferred its own. Removing a
    // deferral is left to the day buttons.
    isOffered: () =>
      isCanadian() && isRecent() && isOpen() && eLogData.found310 === 0 && eLogData.found300 === 0,
  },
]

/** "US rules" or "Canadian rules, Cycle 1". Alberta's rules have no cycle. */
export function rulesInForce(): string {
  if (!isCanadianRuleSet()) return text('US rules')
  // Must come before the cycle is read, since under these rules the text ends without one.
  if (isAlbertaRules() || isExempt()) return text('Canadian rules')
  const cycle = chosenCycle(CANADIAN_RULES)
  const place = northNote(cycle, lastPosition.lat)
  // `place` follows the cycle directly, so northNote has to bring its own separator if it has
  // something to say.
  return `${text('Canadian rules')}, ${text('Cycle')} ${canadianCycleType(cycle)}${place}`
}

/** Offers the other country's rules. The choice holds for every day, not only for the shown one. */
export async function toggleRuleCountry(): Promise<void> {
  if (mustWait()) return
  // Taken once before the question, so that the title, the choice and the switch below agree even
  // if the rules change while the dialog is open.
  const isToUs = isCanadianRuleSet()
  const picked = await phone.dialogs.pick({
    title: translate(`Change to ${isToUs ? 'US' : 'Canadian'} rules?`),
    items: [{ text: translate(isToUs ? 'Switch to US' : 'Switch to Canada'), value: 'switch' }],
    preset: 'switch',
  }).answer
  // Only this answer stops the switch. The single choice is preset, so confirming is enough.
  if (picked === 'cancelled') return
  const country = isToUs ? US_RULES : CANADIAN_RULES
  // A country whose cycle hasn't been chosen yet gives a falsy value here, and its usual cycle
  // takes over. From Canadian to US rules, both calls get US_RULES.
  await setCurrentCountryRules(country, chosenCycle(country) || usualCycle(country))
  // Comes after the awaited switch, so the shown day's violations are worked out again under the
  // new rules.
  await getViolations(eLogData.currentLogDate, { force: true })
}
