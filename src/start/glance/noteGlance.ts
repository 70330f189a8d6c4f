import { watch } from 'vue'
import { isWithOfficer } from '../../config/officer.ts'
import { configNumber, configText } from '../../config/settings.ts'
import { getPeopleID, isSignedIn } from '../../config/signIn.ts'
import { build, isShortHaulBuild } from '../../core/build.ts'
import { MINUTE } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { logChanged } from '../../elog/changeDay.ts'
import { dutyClock } from '../../home/panels/dutyClock.ts'
import { earlierDays } from '../../home/panels/earlierDays.ts'
import { todaysDocument, todaysTruck } from '../../home/panels/today.ts'
import { chosenLimits } from '../../hos/gauges/presentGauges.ts'
import { bordersOf } from '../../hos/rules/countries.ts'
import { type Basis, todayJudged } from '../../hos/violations.ts'
import { display } from '../../records/app/display.ts'
import { duty } from '../../records/log/duty.ts'
import { type ElogRow, INTERMEDIATE_LOG } from '../../records/log/elogRow.ts'
import { hoursLeft } from '../../records/log/hoursLeft.ts'
import type { Glance, ToldRow } from './glance.ts'

const { after, cancel } = ownTimers()

/** As things stand now. */
const takeGlance = (basis: Basis): Glance => ({
  notedAt: Date.now(),
  settings: {
    HOME_TIMEZONE: configNumber('HOME_TIMEZONE'),
    HOME_COUNTRY: configNumber('HOME_COUNTRY'),
    CURRENT_LANGUAGE: configText('CURRENT_LANGUAGE'),
    CURRENT_DUTY: duty.currentDuty,
    SPECIAL_MOVE_TYPE: duty.moveType,
    LAST_TIME_IN_APP: configNumber('LAST_TIME_IN_APP'),
  },
  isNight: display.isNight,
  truck: todaysTruck(),
  document: todaysDocument() ?? '',
  since: dutyClock.since,
  place: dutyClock.place,
  log: build.agriculture || isShortHaulBuild() ? undefined : toldLog(basis),
  limits: { ...chosenLimits(), takingBreak: hoursLeft.takingBreak },
})

const tellRow = (row: ElogRow): ToldRow => {
  const { logdate, status, starttime, endtime, reason, violation, authority } = row
  return { logdate, status, starttime, endtime, reason, violation, authority }
}

function toldLog({ rows, track, rules: { build: _, route, engineRecords, chosenThen, ...rules } }: Basis) {
  return {
    rows: rows.filter(({ status }) => status !== INTERMEDIATE_LOG).map(tellRow),
    track: bordersOf(track),
    rules,
  }
}

/** An app that is awake notes that twice a minute. */
const LONGEST_PAUSE = 3 * MINUTE

/** Keeps what the home page tells for the next start. What is no longer so goes at once, and comes back when it is judged. */
export function noteGlance(keep: (glance: Glance | undefined) => void): void {
  let basis: Basis | undefined
  const isSure = () => isSignedIn() && !earlierDays.areMissing && !isWithOfficer()
  const note = () => keep(basis && isSure() ? takeGlance(basis) : undefined)
  // What the driver waits for comes first.
  const noteSoon = () => after('note', 0, note)
  const forget = () => {
    basis = undefined
    cancel('note')
    keep(undefined)
  }
  todayJudged.on((told) => {
    basis = told
    noteSoon()
  })
  watch(() => [dutyClock.since, dutyClock.place, earlierDays.areMissing], noteSoon)
  const foundations = () => [getPeopleID(), isSignedIn(), duty.currentDuty, duty.moveType, isWithOfficer()]
  watch(() => [...foundations(), ...Object.values(chosenLimits())], forget, { flush: 'sync' })
  logChanged.on(forget)
  // The phone has slept, and the driver was not away.
  const lastAwake = () => configNumber('LAST_TIME_IN_APP')
  watch(lastAwake, (now, before) => now - before > LONGEST_PAUSE && forget(), { flush: 'sync' })
}
