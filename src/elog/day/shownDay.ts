import { watch } from 'vue'
import { getOilWaitTimeException, isShortHaul100Exemption } from '../../config/facts/ruleChoices.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { build } from '../../core/build.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { signal } from '../../core/signal.ts'
import { dayDelta, setToMidnightTz, todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { getCountry } from '../../places/outlines.ts'
import { eLogData, type LogItem } from '../../records/log/eLogData.ts'
import { summaryOf } from '../../records/log/eldSummaryObj.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'
import { gpsList } from '../../records/route/gpsList.ts'
import { logChanged, readDay } from '../changeDay.ts'
import { type DayView, dayView } from './dayView.ts'
import { checkDeferOffDuty } from './deferral.ts'
import { type Exemptions, withExemptions } from './exemptTime.ts'
import { noteOilField } from './oilFieldNote.ts'

/** What this folder must ask of later ones. They hand it over when the app starts. */
type DayKnowledge = {
  /** Where the truck was at that time, by its track: "US", "CA" or "None". */
  countryAt: (time: number) => string
  /** Whether the driver stayed within the short-haul radius that day: 100 miles, or 150 for drivers without a commercial licence. */
  isInsideShortHaul100: (day: number, items: LogItem[]) => boolean
  isInsideNonCDL150: (day: number, items: LogItem[]) => boolean
  isExemptDay: (day: number, rows: ElogRow[]) => boolean
}

let knowledge: DayKnowledge = {
  countryAt: () => 'None',
  isInsideShortHaul100: () => false,
  isInsideNonCDL150: () => false,
  isExemptDay: () => false,
}

export function setDayKnowledge(known: DayKnowledge): void {
  knowledge = known
}

/** `eLogData` holds the lists of this day now. */
export const dayLoaded = signal<{ day: number }>()
/** The driver looks at a day of which the phone has no track. */
export const trackMissing = signal<{ day: number }>()

let loading: Promise<void> = Promise.resolve()

export const currentLogDate = () => eLogData.currentLogDate
/** The day whose rows `eLogData` holds: for a moment after a change of day, still the one before. */
export const loadedLogDate = () => eLogData.loadedDay || currentLogDate()
/** As MM/dd/yyyy. */
export const getCurrentLogDate = () => formatDate(currentLogDate(), 'MM/DD/YYYY')

/** Keeps `eLogData` up to date: whenever another driver signs in, another day is shown, or the day's rows change. */
export function followShownDay(): void {
  watch(getPeopleID, () => Object.assign(eLogData, { currentDayViolations: [] }), { flush: 'sync' })
  // A start has no driver yet, and needn't work out an empty day.
  watch([currentLogDate, getPeopleID], () => getTruckLogData(), {
    immediate: getPeopleID() > 0,
    flush: 'sync',
  })
  logChanged.on(async ({ day, rows }) => {
    // A read that is still under way may bring older rows: these come after it.
    await loading
    if (day === eLogData.loadedDay) show(day, rows)
  })
}

/** Shows the log day that holds `time`. Resolves when `eLogData` has its lists. */
export async function setCurrentLogDate(time: number): Promise<void> {
  const day = setToMidnightTz(time)
  eLogData.currentLogDate = day
  deviceLog(`12: eLog.currentLogDate = ${formatDate(day, 'MM/DD/YYYY HH:mm:ss')}`)
  void checkDeferOffDuty(day)
  if (!hasTrack(day)) trackMissing.emit({ day })
  await loading
}

function hasTrack(day: number): boolean {
  const nextDay = dayDelta(day, 1)
  return gpsList.points.some(({ ts }) => day <= ts && ts < nextDay)
}

/** Reads a log day into `eLogData`. */
export function getTruckLogData(day = currentLogDate()): Promise<void> {
  loading = load(day)
  return loading
}

/** If two days are asked for, the later one stays: the database answers in the order of the questions. */
const load = async (day: number) => show(day, await readDay(day))

/** Any log day, without changing what the screen shows. */
export const viewOfDay = async (day: number): Promise<DayView> => viewOf(day, await readDay(day))

function viewOf(day: number, rows: ElogRow[]): DayView {
  const view = dayView(rows, {
    inspections: summaryOf(day)?.Inspections ?? [],
    countryOf,
    countsWaitTime: getOilWaitTimeException(),
  })
  const items = withExemptions(view.items, exemptionsOf(day, view))
  return { ...view, items, isExempt: knowledge.isExemptDay(day, rows) }
}

function show(day: number, rows: ElogRow[]): void {
  const view = viewOf(day, rows)
  Object.assign(eLogData, view, { loadedDay: day })
  if (day === todayMidnight()) eLogData.currentDayViolations = view.violations
  noteOilField(day, rows)
  dayLoaded.emit({ day })
}

function countryOf({ lat, lon }: ElogRow, time: number): string {
  const country = knowledge.countryAt(time)
  return country === 'None' ? getCountry(Number(lat), Number(lon)) : country
}

function exemptionsOf(day: number, { found70, items }: Pick<DayView, 'found70' | 'items'>): Exemptions {
  const { agriculture, ogm, shortHaulDriver, construction, waste } = build
  const claimsByHand = isShortHaul100Exemption()
  const staysInside = () =>
    found70 === 1
      ? knowledge.isInsideNonCDL150(day, items)
      : found70 === 0 && claimsByHand && knowledge.isInsideShortHaul100(day, items)
  return {
    agriculture: agriculture === 1,
    shortHaul:
      ogm || shortHaulDriver || construction || waste
        ? { staysInside: staysInside(), claimsByHand }
        : undefined,
  }
}
