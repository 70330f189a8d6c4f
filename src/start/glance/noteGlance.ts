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
import { logDayOf } from '../../hos/logDay.ts'
import { bordersOf } from '../../hos/rules/countries.ts'
import { type Basis, todayJudged } from '../../hos/violations.ts'
import { isKeyDoubted } from '../../jobs/sync/rejectedKeys.ts'
import { display } from '../../records/app/display.ts'
import { lte } from '../../records/carrier/lte.ts'
import { duty } from '../../records/log/duty.ts'
import { DRIVING, type ElogRow, INTERMEDIATE_LOG } from '../../records/log/elogRow.ts'
import { hoursLeft } from '../../records/log/hoursLeft.ts'
import { SHORTEST_PAUSE } from '../../records/log/pause.ts'
import type { GpsPoint } from '../../records/route/gpsList.ts'
import { type Glance, type Step, stepsOf } from './glance.ts'

const { after, cancel } = ownTimers()

const takeGlance = (basis: Basis): Glance => ({
  notedAt: Date.now(),
  lastAwake: configNumber('LAST_TIME_IN_APP'),
  duty: duty.currentDuty,
  moveType: duty.moveType,
  language: configText('CURRENT_LANGUAGE'),
  isNight: display.isNight,
  driver: lte.driverName,
  truck: todaysTruck(),
  document: todaysDocument() ?? '',
  since: dutyClock.since,
  place: dutyClock.place,
  log: build.agriculture || isShortHaulBuild() ? undefined : toldLog(basis),
  limits: { ...chosenLimits(), takingBreak: hoursLeft.takingBreak },
})

/**
 * All that today's hours depend on, and nothing else, so that it stays the same while the present duty goes on. The end
 * of that duty is left out.
 */
function toldLog({ rows, track, rules }: Basis): Basis {
  const lasting = rows.filter(({ status }) => status !== INTERMEDIATE_LOG)
  const last = lasting.findLast(tellsTime)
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
  // Only the side of the 60th parallel counts.
  const latitude = 60 + Math.sign(rules.now.latitude - 60)
  const now = { ...rules.now, latitude, city: '', state: '', odometer: null, tractor: null }
  // A driver who has a co-driver today is taken to have one tomorrow.
  const today = todayMidnight()
  const teamDays = rules.teamDays.flatMap((day) => (day === today ? [day, dayDelta(day, 1)] : day))
  return {
    // The rows stay incomplete: to complete them would cost as much as the judging.
    rows: lasting.map((row) => ({ ...tellRow(row), lat: null, lon: null })) as ElogRow[],
    // The places of the rows are in the track.
    track: bordersOf(logDayOf(today, rows, track, rules, Date.now()).places, rules) as GpsPoint[],
    rules: { ...rules, now, teamDays, route: [], engineRecords: undefined },
  }
}

/** While the app is awake, it stores `LAST_TIME_IN_APP` twice a minute. After a longer pause, the phone has slept. */
const LONGEST_PAUSE = 3 * MINUTE

/** Pictures of a driver at work are drawn anew when they reach less far ahead than this. */
const SHORTEST_WORK = 50 * MINUTE

/**
 * Has `keep` store what the next start shows, and until when. Whatever changes the hours drops it at once. It comes
 * back when today has been judged.
 */
export function noteGlance(keep: (steps: Step[] | undefined, until?: number) => void): void {
  let basis: Basis | undefined
  let foretold = { from: '', steps: [] as Step[] }
  const isSure = () => isSignedIn() && !isKeyDoubted() && !earlierDays.areMissing && !isWithOfficer()

  function note(): void {
    if (basis && isSure()) foretell(takeGlance(basis))
    else keep(undefined)
  }
  function foretell({ notedAt, lastAwake, ...glance }: Glance): void {
    // The last place of the track moves with the truck, and is left out of the comparison. Behind a border the place
    // before it differs, too.
    const from = JSON.stringify(glance, (key, value) => (key === 'track' ? value.slice(0, -1) : value))
    const shownUntil = foretold.steps.at(-1)?.until ?? 0
    const until = glance.duty === DRIVING ? lastAwake + SHORTEST_PAUSE : undefined
    if (from === foretold.from && shownUntil >= (until ?? notedAt + SHORTEST_WORK))
      keep(foretold.steps, until)
    else goOn(stepsOf({ notedAt, lastAwake, ...glance }), { from, steps: [] }, until)
  }
  /** Each step takes some ten judgements. Taps and recording come between them. */
  function goOn(rest: ReturnType<typeof stepsOf>, { from, steps }: typeof foretold, until?: number): void {
    const { value, done } = rest.next()
    if (!done) after('note', 0, () => goOn(rest, { from, steps: value ? [...steps, value] : steps }, until))
    else {
      foretold = { from, steps }
      keep(steps, until)
    }
  }
  // The driver comes first, so this waits for a second.
  const noteSoon = () => after('note', SECOND, note)
  const forget = () => {
    basis = undefined
    cancel('note')
    keep(undefined)
  }
  todayJudged.on((judged) => {
    basis = judged
    noteSoon()
  })
  watch(
    () => [
      ...[dutyClock.since, dutyClock.place, earlierDays.areMissing, todaysTruck(), todaysDocument()],
      ...[configText('CURRENT_LANGUAGE'), display.isNight, isKeyDoubted()],
    ],
    noteSoon,
  )
  const foundations = () => [getPeopleID(), isSignedIn(), duty.currentDuty, duty.moveType, isWithOfficer()]
  watch(() => [...foundations(), ...Object.values(chosenLimits())], forget, { flush: 'sync' })
  logChanged.on(forget)
  // The phone has slept. What is kept for the next start was worked out from the time before.
  const lastAwake = () => configNumber('LAST_TIME_IN_APP')
  watch(lastAwake, (now, before) => now - before > LONGEST_PAUSE && forget(), { flush: 'sync' })
}
