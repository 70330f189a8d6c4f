// What everybody who reads the log of a lawful day must be told.
import { MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { todayMidnight } from '../../../src/core/time/clock.ts'
import { gaugeDifferences } from '../../law/gauges.ts'
import { findings } from '../../law/judge.ts'
import { midnightBefore } from '../../law/log.ts'
import { timeText } from '../../weeks/week.ts'
import { logOf, type Workday } from './workday.ts'

/**
 * Gathers what the screen, the printout, the file and the notices say of today, and compares it
 * with what is due. It returns a line for each difference, with the time, and an empty list if all
 * agree.
 */
export async function faultsOf(day: Workday): Promise<string[]> {
  const { edition, time, carrier, app } = day
  const hands = await day.hands()
  const today = todayMidnight()
  // Not awaited: the time that passes next lets it finish. The same holds for the violations
  // below.
  void hands.setCurrentLogDate(today)
  // The app reckons the hours left from the whole minute, and so must the law.
  await time.passes(MINUTE - (Date.now() % MINUTE) + SECOND)
  void hands.getViolations(today, { force: true })
  await time.passes(SECOND)
  const log = await logOf(day)
  const ofHours = await hoursFaults(day, log)
  const unlawful = findings(log, midnightBefore(log.length - 1), edition.law, (kind) => kind !== 'off duty')
  // An unlawful day is a mistake of the simulation and not of the app, so it stops the test
  // instead of being listed as a fault.
  if (unlawful.length > 0) throw new Error(`This day isn't lawful: ${JSON.stringify(unlawful)}`)

  const screen = await hands.onScreen(today)
  const opened = { phone: app.phone, time, server: carrier }
  const paper = await hands.onPaper(opened, today)
  const file = await hands.inFile(opened, today)
  const page = hands.linesNow(hands.NOTICES, { now: Date.now(), isToday: true }).map(({ text }) => text)
  // Near his farms he is exempt as soon as the day begins: there, all must only say the same.
  const isExempt = edition.isFarmer ? screen.exempt === 'Yes' : edition.claims !== undefined
  const told = {
    violations: hands.eLogData.violations.filter(hands.isShownViolation).map(({ desc }) => desc),
    duties: [paper.duties, file.duties].map((duties) => duties.join() === screen.duties.join()),
    exempt: [screen.exempt, paper.exempt, file.exempt],
    page: page.some((line) => line.startsWith('Inside')),
    file: file.faults,
  }
  // It has the same keys as `told`, and the values are compared as JSON, so their order within a
  // list matters. The file writes an exemption as 'E' and its absence as '0'.
  const due = {
    violations: [],
    duties: [true, true],
    exempt: isExempt ? ['Yes', 'Yes', 'E'] : ['No', 'No', '0'],
    page: isExempt && !edition.isFarmer,
    file: [],
  }
  const names = Object.keys(due) as (keyof typeof due)[]
  const wrong = names.filter((name) => JSON.stringify(told[name]) !== JSON.stringify(due[name]))
  const faults = wrong.map((name) => `${name}: ${JSON.stringify(told[name])}`)
  return [...faults, ...ofHours].map((fault) => `${timeText(Date.now())} ${fault}`)
}

async function hoursFaults(day: Workday, log: string): Promise<string[]> {
  // The law used here doesn't know the farmer's own hours, so there is nothing to compare.
  if (day.edition.isFarmer) return []
  const { hoursLeft, breakDue } = await day.hands()
  const hours = day.edition.who === 'Étienne' ? hoursLeft.canadian : hoursLeft.us
  // A minute that has begun counts as whole: 89.5 minutes become 90. A gauge without a value stays
  // undefined and isn't turned into zero.
  const minutes = (ms: number | undefined) => (ms === undefined ? undefined : Math.ceil(ms / MINUTE))
  const left = {
    driving: minutes(hours.driveHoursRemaining),
    shift: minutes(hours.shiftHoursRemaining),
    cycle: minutes(hours.cycleHoursRemaining),
    untilBreak: minutes(breakDue.left),
  }
  return gaugeDifferences(log, left, day.edition.law).map(({ sort, detail }) => `${sort}: ${detail()}`)
}
