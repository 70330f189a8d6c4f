import { watch } from 'vue'
import { isWithOfficer } from '../../config/officer.ts'
import { configNumber, configText } from '../../config/settings.ts'
import { getPeopleID, isSignedIn } from '../../config/signIn.ts'
import { build, isShortHaulBuild } from '../../core/build.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { logChanged } from '../../elog/changeDay.ts'
import { tellsTime } from '../../elog/rows/dayRows.ts'
import { dutyClock } from '../../home/panels/dutyClock.ts'
import { earlierDays } from '../../home/panels/earlierDays.ts'
import { todaysDocument, todaysTruck } from '../../home/panels/today.ts'
import { chosenLimits } from '../../hos/gauges/presentGauges.ts'
import { bordersOf, placesOf } from '../../hos/rules/countries.ts'
import { type Basis, getViolations, todayJudged } from '../../hos/violations.ts'
import { isKeyDoubted } from '../../jobs/sync/rejectedKeys.ts'
import { DRIVES_ON } from '../../recording/minute/runningDuty.ts'
import { display } from '../../records/app/display.ts'
import { duty, shownDuty } from '../../records/log/duty.ts'
import { DRIVING, type ElogRow, INTERMEDIATE_LOG } from '../../records/log/elogRow.ts'
import { hoursLeft } from '../../records/log/hoursLeft.ts'
import type { GpsPoint } from '../../records/route/gpsList.ts'
import { type Glance, type Step, stepsOf } from './glance.ts'

const { after, cancel } = ownTimers()

/** As things stand now. */
const takeGlance = (basis: Basis): Glance => ({
  notedAt: Date.now(),
  lastAwake: configNumber('LAST_TIME_IN_APP'),
  duty: duty.currentDuty,
  moveType: duty.moveType,
  language: configText('CURRENT_LANGUAGE'),
  isNight: display.isNight,
  truck: todaysTruck(),
  document: todaysDocument() ?? '',
  since: dutyClock.since,
  place: dutyClock.place,
  log: build.agriculture || isShortHaulBuild() ? undefined : toldLog(basis),
  limits: { ...chosenLimits(), takingBreak: hoursLeft.takingBreak },
})

/** All that today's hours hang on. The present duty goes on, so its end says nothing. */
function toldLog({ rows, track, rules }: Basis): Basis {
  const told = rows.filter(({ status }) => status !== INTERMEDIATE_LOG)
  const last = told.findLast(tellsTime)
  const tellRow = (row: ElogRow) => {
    const { logdate, status, starttime, endtime, reason, violation, authority } = row
    const isPresent = row === last && status === duty.currentDuty
    return {
      logdate,
      status,
      starttime,
      endtime: isPresent ? starttime + MINUTE : endtime,
      reason,
      violation,
      authority,
    }
  }
  // Of the place counts only on which side of the 60th parallel it lies.
  const latitude = 60 + Math.sign(rules.now.latitude - 60)
  const now = { ...rules.now, latitude, city: '', state: '', odometer: null, tractor: null }
  // Who drives with another today does so tomorrow.
  const teamDays = rules.teamDays.flatMap((day) => (day === todayMidnight() ? [day, dayDelta(day, 1)] : day))
  return {
    // Made whole, the rows would cost as much as the judging.
    rows: told.map((row) => ({ ...tellRow(row), lat: null, lon: null })) as ElogRow[],
    // The rows' own places are among them.
    track: bordersOf(placesOf(rows, track, rules), rules) as GpsPoint[],
    rules: { ...rules, now, teamDays, route: [], engineRecords: undefined },
  }
}

/** An app that is awake notes that twice a minute. */
const LONGEST_PAUSE = 3 * MINUTE

/** The next start of who works on shows his duty for so long at least, and for an hour at most. */
const SHORTEST_WORK = 50 * MINUTE

/** A start takes it that the truck drives on where it moved when the app ended, a moment ago. */
const mayGoOn = () =>
  shownDuty() !== DRIVING || (duty.currentDuty === DRIVING && configNumber('LAST_MOTION_STATE') !== 0)

/**
 * Keeps what the next start will show, until then at most. What is no longer so goes at once, and comes back when it is
 * judged.
 */
export function noteGlance(keep: (steps: Step[] | undefined, until?: number) => void): void {
  let basis: Basis | undefined
  let foretold = { from: '', steps: [] as Step[] }
  const isSure = () => isSignedIn() && !isKeyDoubted() && !earlierDays.areMissing && !isWithOfficer()

  function note(): void {
    if (basis && isSure() && mayGoOn()) foretell(takeGlance(basis))
    else keep(undefined)
  }
  function foretell({ notedAt, lastAwake, ...glance }: Glance): void {
    // The last place moves with the truck. Behind a border, the one before it is among them, too.
    const from = JSON.stringify(glance, (key, value) => (key === 'track' ? value.slice(0, -1) : value))
    const shownUntil = foretold.steps.at(-1)?.until ?? 0
    const until = glance.duty === DRIVING ? lastAwake + DRIVES_ON : undefined
    if (from === foretold.from && shownUntil >= (until ?? notedAt + SHORTEST_WORK))
      keep(foretold.steps, until)
    else goOn(stepsOf({ notedAt, lastAwake, ...glance }), { from, steps: [] }, until)
  }
  /** Each step takes some ten judgements: taps and recording come between them. */
  function goOn(rest: ReturnType<typeof stepsOf>, { from, steps }: typeof foretold, until?: number): void {
    const { value, done } = rest.next()
    if (!done) after('note', 0, () => goOn(rest, { from, steps: value ? [...steps, value] : steps }, until))
    else {
      foretold = { from, steps }
      keep(steps, until)
    }
  }
  // What the driver waits for comes first.
  const noteSoon = () => after('note', SECOND, note)
  const forget = () => {
    basis = undefined
    cancel('note')
    keep(undefined)
  }
  todayJudged.on((told) => {
    basis = told
    cancel('judgement')
    noteSoon()
  })
  watch(
    () => [
      ...[dutyClock.since, dutyClock.place, earlierDays.areMissing, todaysTruck(), todaysDocument()],
      ...[configText('CURRENT_LANGUAGE'), display.isNight, mayGoOn(), isKeyDoubted()],
    ],
    noteSoon,
  )
  const foundations = () => [getPeopleID(), isSignedIn(), duty.currentDuty, duty.moveType, isWithOfficer()]
  watch(() => [...foundations(), ...Object.values(chosenLimits())], forget, { flush: 'sync' })
  logChanged.on(() => {
    forget()
    // Not every change has today judged anew, and the app may be closed within the minute.
    if (duty.currentDuty !== DRIVING)
      after('judgement', 2 * SECOND, () => void getViolations(todayMidnight()))
  })
  // The phone has slept, and the driver was not away.
  const lastAwake = () => configNumber('LAST_TIME_IN_APP')
  watch(lastAwake, (now, before) => now - before > LONGEST_PAUSE && forget(), { flush: 'sync' })
}
