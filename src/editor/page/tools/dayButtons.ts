/*
 * Decides which declarations the log page offers as buttons for the shown day, and how they are
 * labelled. dayButtons filters a fixed table by the present rules, build and log state, and
 * resolves both labels of what is left. normalizeLabelsToSize then picks one length of label for
 * the whole set. canadianCycle stands apart and only makes a text.
 */
import {
  chosenCycle,
  getCurrentCountry,
  isAlbertaRules,
  isCanadian,
  isExempt,
  isShortHaulExemption,
} from '../../../config/facts/ruleChoices.ts'
import { build, isShortHaulFreight } from '../../../core/build.ts'
import { CANADIAN_RULES, canadian60Parallel, canadianCycleType } from '../../../core/cycles.ts'
import { text } from '../../../i18n/text.ts'
import { isDayShortHaul16, isPastEdit } from '../../../recording/day/logDayFacts.ts'
import { eLogData } from '../../../records/log/eLogData.ts'
import { lastPosition } from '../../../records/route/lastPosition.ts'
import { removeDeferOffDuty, showDeferHours } from '../../exemptions/deferral.ts'
import { goToShortHaulSourceList, setShortHaul16 } from '../../exemptions/shortHaul.ts'
import { goToCommoditySourceList } from '../../sources/showSources.ts'
import { goToManifestUpdate, toggleAgMap } from './tools.ts'

export type DayButton = { short: string; long: string; tap?: () => unknown }

/**
 * Conditions and labels are functions because the table is built once, while the hours, the rules
 * and the shown day change later.
 */
type ButtonOf = { isShown(): unknown; short(): string; long(): string; tap?(): unknown }

const isOpen = () => !eLogData.logIsSigned
const isRecent = () => !isPastEdit()
/**
 * A day that has received deferred hours (found310 above 0) can't defer its own. The two deferral
 * buttons then give way to the one that only tells.
 */
const mayDefer = () => isCanadian() && isRecent() && isOpen() && eLogData.found310 === 0
const hasSixteenHours = () => isShortHaulExemption() && build.server40 && isRecent() && isOpen()

/** What can be declared for the shown day. One without a tap only tells. */
const BUTTONS: ButtonOf[] = [
  { isShown: isOpen, short: () => 'M', long: () => text('Manifest'), tap: goToManifestUpdate },
  {
    // Doesn't ask isOpen, so the button stays on a recent day after the log is signed.
    isShown: () => isShortHaulFreight() && isRecent(),
    short: () => 'RL',
    long: () => 'Reporting Location',
    tap: goToShortHaulSourceList,
  },
  {
    isShown: () => build.agriculture && isOpen() && isRecent(),
    short: () => 'CL',
    long: () => text('Commodity List'),
    tap: goToCommoditySourceList,
  },
  {
    // This button and the next share hasSixteenHours and differ only in isDayShortHaul16, so at
    // most one of them is shown.
    isShown: () => hasSixteenHours() && !isDayShortHaul16(),
    short: () => 'S16',
    long: () => '16 Hr Short-Haul',
    tap: () => setShortHaul16('S'),
  },
  {
    isShown: () => hasSixteenHours() && isDayShortHaul16(),
    short: () => 'Clear',
    long: () => 'Clear 16-Hr',
    tap: () => setShortHaul16(''),
  },
  {
    isShown: () => build.agriculture && isRecent(),
    short: () => 'Map',
    long: () => text('Show Map'),
    tap: toggleAgMap,
  },
  {
    // With found300 at 2 the labels are "DOff 2" and "Deferred Off-Duty 2 hours", and a tap
    // removes the deferral. At 0 the next button offers to make one.
    isShown: () => mayDefer() && eLogData.found300 > 0,
    short: () => `DOff ${eLogData.found300}`,
    long: () => text('Deferred Off-Duty {0} hours', eLogData.found300),
    tap: removeDeferOffDuty,
  },
  {
    isShown: () => mayDefer() && eLogData.found300 === 0,
    short: () => 'D',
    long: () => text('Defer Off-Duty'),
    tap: showDeferHours,
  },
  {
    // Asks neither for a recent day nor for an unsigned log: without a tap it can't change
    // anything.
    isShown: () => isCanadian() && eLogData.found310 > 0,
    short: () => `DTo, ${eLogData.found310}`,
    long: () => text('Defer To, {0} hours', eLogData.found310),
  },
]

export const dayButtons = (): DayButton[] =>
  BUTTONS.filter(({ isShown }) => isShown()).map(({ short, long, tap }) => ({
    short: short(),
    long: long(),
    tap,
  }))

/** In px: a letter, and what a button has around its label. */
const LETTER = 9.5
const AROUND = 34

/** Nobody but its maker can read "DOff 2": the letters stand only where the words would take more than this. */
const ROWS = 2

/**
 * All buttons get the same form, so words and letters don't mix. "Manifest", "Show Map" and
 * "Commodity List" have 30 characters: 30 * 9.5 + 3 * 34 = 387 px. A width of 200 allows 400, so
 * the words stand; a width of 190 allows 380, so the letters do. The sum ignores space lost at the
 * end of a row.
 */
export function normalizeLabelsToSize(buttons: DayButton[], width: number): string[] {
  const needed = buttons.reduce((sum, { long }) => sum + long.length * LETTER + AROUND, 0)
  return buttons.map(({ short, long }) => (needed <= ROWS * width ? long : short))
}

/** Which Canadian cycle the driver works by; Alberta knows none. */
export function canadianCycle(): string {
  // Empty where no cycle applies, so a caller must be ready to show nothing.
  if (getCurrentCountry() !== CANADIAN_RULES || isAlbertaRules() || isExempt()) return ''
  const cycle = chosenCycle(CANADIAN_RULES)
  return `${text('Cycle')} ${canadianCycleType(cycle)}${canadian60Parallel(cycle, lastPosition.lat)}`
}
