/*
 * Decides which lines about rules and exemptions stand on the log page. An entry yields its text,
 * or a falsy value when it doesn't apply, and may add a tone and an action for a tap; without a
 * tone the line counts as news. The functions read the shared records afresh at each call and
 * change nothing, and the Moment tells them the time and whether today is shown. The longer texts
 * are built by the functions below the list.
 */
import {
  isAgExempt,
  isShortHaul100Exemption,
  maxAllowedPCOdometerForDay,
  new2020Rules,
} from '../../../config/facts/ruleChoices.ts'
import { build, isShortHaulBuild } from '../../../core/build.ts'
import { distance } from '../../../core/geometry.ts'
import type { LineOf } from '../../../core/screen/lines/line.ts'
import { HOUR } from '../../../core/text/units.ts'
import { formatDate, msToHHMM, timeOfDay } from '../../../core/time/dateTexts.ts'
import { isSpecialExemptionEnabled } from '../../../elog/specialExemption.ts'
import {
  hasWaitTime,
  isDayShortHaul16,
  isOutsideShortHaul100Exemption,
  isOutsideShortHaulNonCDL150Exemption,
  runningBreak,
} from '../../../hos/exemptions/exemptions.ts'
import { REST_BREAK } from '../../../hos/limits/restBreak.ts'
import { breakDue } from '../../../hos/violations.ts'
import { text } from '../../../i18n/text.ts'
import { airMiles } from '../../../location/radius/airMiles.ts'
import { exemptionText } from '../../../manifest/sources/agExemptText.ts'
import { totalPCOdometerForDayExceeded } from '../../../recording/moves/personalConveyance.ts'
import { AS_BREAK, AS_WAITING, duty } from '../../../records/log/duty.ts'
import { eLogData } from '../../../records/log/eLogData.ts'
import { hoursLeft } from '../../../records/log/hoursLeft.ts'
import { personalConveyance } from '../../../records/log/personalConveyance.ts'
import { specialExemption } from '../../../records/log/specialExemption.ts'
import { AG_SOURCE, jobList } from '../../../records/route/jobList.ts'
import { lastPosition } from '../../../records/route/lastPosition.ts'
import { routeData } from '../../../records/route/routeData.ts'
import { removeDeferOffDuty } from '../../exemptions/deferral.ts'
import { goToDateWithMissing } from '../days/steps.ts'

/**
 * `now` is in milliseconds, as Date.now gives it. `isToday` keeps lines that look ahead, such as
 * the next break or the next source, off the other days.
 */
type Moment = { now: number; isToday: boolean }

/** Lines that tell which rules and exemptions apply to the shown day, and what they ask for next. */
export const NOTICES: LineOf<Moment>[] = [
  { text: () => isSpecialExemptionEnabled() && specialExemption.specialExemptionDesc, tone: 'good' },
  {
    text: () =>
      duty.countsAs === AS_WAITING &&
      text('Vehicle currently Waiting under oil and gas field operations 395.1(d)(2)'),
  },
  {
    // One duty value serves two exemptions, and the build decides which of them is named.
    text: () =>
      duty.countsAs === AS_BREAK &&
      text(
        build.construction
          ? 'Currently under Ready-Mixed Concrete and Related Materials Break Exemption'
          : 'Vehicle currently Waiting under Fuel Hauler Exemption 395.3(a)(3)(ii)',
      ),
  },
  {
    // The rounding is for the text only; totalPCOdometerForDayExceeded decides whether there is a
    // line. With 80.4 km and a limit of 75, the text says 75 and 80.
    text() {
      const total = Math.round(personalConveyance.totalPCOdometerForDay)
      const limit = maxAllowedPCOdometerForDay()
      return (
        totalPCOdometerForDayExceeded() &&
        `* ${text('Personal Use for today exceeds the maximum {0} km allowed ({1} km)', limit, total)}`
      )
    },
    tone: 'warning',
  },
  {
    text: () => eLogData.found300 > 0 && text('Deferred Off-Duty {0} hours', eLogData.found300),
    tap: removeDeferOffDuty,
  },
  { text: () => eLogData.found310 > 0 && text('Defer To, {0} hours', eLogData.found310) },
  {
    // Zero means that no duty is missing. A tap goes to the day that is named here, since
    // goToDateWithMissing reads the same value.
    text: () =>
      hoursLeft.missingDutyDate > 0 &&
      `* ${text('Missing duty entry in this cycle on')} ${formatDate(hoursLeft.missingDutyDate, 'MM/DD/YYYY')}`,
    tone: 'warning',
    tap: goToDateWithMissing,
  },
  {
    // The same flag silences nextBreak, so a co-driver gets this line in place of the driving
    // time.
    text: () =>
      routeData.coDriverNotDriving &&
      `* ${text('Non-Driver/CoDriver Mode, Driving not automatically detected')}`,
  },
  { text: nextBreak, tone: () => ((breakDue.left ?? 0) <= HOUR ? 'warning' : 'news') },
  {
    text: ({ isToday }) => build.agriculture && isToday && isAgExempt() && exemptionText(),
    tone: 'good',
  },
  { text: ({ isToday }) => build.agriculture && isToday && nextJobToArrive(), tone: 'good' },
  { text: shortHaul, tone: () => (eLogData.isExempt ? 'good' : 'warning') },
  {
    text({ now }) {
      // The whole break less the part already taken: 10 minutes into a break of 30, the line shows
      // 0:20. At zero it goes.
      const left = REST_BREAK - runningBreak(now)
      return (
        hoursLeft.takingBreak &&
        breakDue.isOwed &&
        left > 0 &&
        `* ${msToHHMM(left)} ${text('remaining in current 30 minute break')}`
      )
    },
  },
]

/**
 * Tells how long the driver may still drive before his break. There is no line on another day,
 * during a break, for a co-driver who isn't driving, or when no driving hours remain. The 2020
 * rules give the driving time left; the older ones give the time of day, with the remaining time
 * in brackets.
 */
function nextBreak({ now, isToday }: Moment): string | false {
  const isDue = isToday && hoursLeft.nextBreak !== 0 && !hoursLeft.takingBreak
  const isFree = routeData.coDriverNotDriving || !hoursLeft.us.driveHoursRemaining
  // A `left` that is unset or zero ends here too, so the lines below have a real time to format.
  if (!isDue || isFree || !breakDue.left) return false
  const left = msToHHMM(breakDue.left)
  return new2020Rules(now)
    ? `* ${text('Driving time remaining before required break')} ${left}`
    : `* ${text('Required break before driving after')} ${timeOfDay(hoursLeft.nextBreak)} (${text('{0} remaining', left)})`
}

/** The distance to the next source of the shown day that the driver hasn't reached. */
function nextJobToArrive(): string {
  // Takes the first match in the order of the list, which need not be the nearest one. Sources
  // with an arrival are passed over.
  const next = jobList.joblistAll.find(
    ({ JobLocationBased, routeDay, ItemArrive }) =>
      JobLocationBased === AG_SOURCE && routeDay === eLogData.currentLogDate && !ItemArrive,
  )
  // An empty text is falsy, so no line appears.
  if (!next) return ''
  const miles = airMiles(distance(lastPosition.lat, lastPosition.lon, next.JobLat, next.JobLon, 'M'))
  return text('{0} Air miles from next stop, {1}', miles, next.JobName)
}

/**
 * shortHaul tests found70 in the same way to name the radius. The two must stay alike, or the
 * miles would belong to another exemption than the text.
 */
const radiusOfDay = () =>
  eLogData.found70 === 1 ? isOutsideShortHaulNonCDL150Exemption() : isOutsideShortHaul100Exemption()

/**
 * Tells whether the shown day keeps within the short-haul exemption. It stays silent unless both
 * build and settings claim that exemption, and also when isDayShortHaul16 holds or the day has
 * waiting time. `eLogData.isExempt` chooses between Inside and No, and in the list above also the
 * tone.
 */
function shortHaul({ isToday }: Moment): string | false {
  const isClaimed = isShortHaulBuild() && isShortHaul100Exemption() && !isDayShortHaul16()
  if (!isClaimed || hasWaitTime()) return false
  // Here airMiles is a number from the check; within this function it hides the imported function
  // of the same name.
  const { airMiles } = radiusOfDay()
  // With found70 at 1 this is the Non-CDL radius. Otherwise it is 150 miles under the 2020 rules
  // and 100 under the older ones.
  const radius = eLogData.found70 === 1 ? '150 Air Mile Non-CDL' : `${new2020Rules() ? 150 : 100} Air Mile`
  // The miles are given for today only; another day gets a general wording.
  const where = isToday ? `(${text('{0} miles from Reporting Location', airMiles)})` : text('for this date')
  return `${text(`${eLogData.isExempt ? 'Inside' : 'No'} ${radius} Exemption`)} ${where}`
}
