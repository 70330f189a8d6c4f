/*
 * Decides which short notices stand below the hours on the home page. Each entry of the list works
 * out its text from shared records whenever it is asked, and `false` leaves the line out. A tap,
 * where there is one, explains the matter or leads to where it is settled. Nothing is remembered
 * here, so a notice goes away once the record behind it changes.
 */
import { MESSAGES_LINE } from '../../comms/messages/goToMessages.ts'
import { checkMissingDataForFMCSA, getVehicleType } from '../../config/facts/ruleChoices.ts'
import type { LineOf } from '../../core/screen/lines/line.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { certifyMultipleLogs, goToChangeRequests } from '../../editor/goToPages.ts'
import { getStatusDesc } from '../../elog/rows/status.ts'
import { movesBesideLog } from '../../engine/motion/speeds.ts'
import { splitNotice } from '../../hos/gauges/splitNotice.ts'
import { text } from '../../i18n/text.ts'
import { isKeyDoubted } from '../../jobs/sync/rejectedKeys.ts'
import { signInAgain } from '../../login/signOut/rejectedKey.ts'
import { type Changed, changedByCarrier } from '../../papers/changedByCarrier.ts'
import { viewMissingDataForFMCSA } from '../../recording/required/missingDataPage.ts'
import { minutesUnassigned, openUnassignedDriving } from '../../recording/unidentified/review.ts'
import { officeMessages } from '../../records/carrier/officeMessages.ts'
import { certification } from '../../records/log/certification.ts'
import { duty, NO_MOVE } from '../../records/log/duty.ts'
import { hoursLeft } from '../../records/log/hoursLeft.ts'
import { locationAccess } from '../../records/route/locationAccess.ts'
import { goToRouteDetails } from '../navigation.ts'
import { moveName } from '../texts.ts'
import { dutyClock } from './dutyClock.ts'
import { earlierDays } from './earlierDays.ts'

/** False right after a sign-in, until the hours left are computed for the first time. */
const showsHours = () =>
  (hoursLeft.us.driveHoursRemaining ?? hoursLeft.canadian.driveHoursRemaining) !== undefined

const OTHER_PHONE = 'Signed in on another phone? These hours may be old.'
const CLOCK_BEHIND = 'This phone’s clock is behind. Your log and your hours wait until it is set right.'
const INCOMPLETE =
  'Your earlier days have not come from your carrier yet. You may have fewer hours left than shown.'

/** For one, and for several. */
const COUNTED = {
  changes: ['The office asks for a change of your log', 'The office asks for {0} changes of your log'],
  unidentified: ['1 minute of unidentified driving', '{0} minutes of unidentified driving'],
  uncertified: ['1 log to certify', '{0} logs to certify'],
}
/**
 * 0 gives `false` and so no line, 1 the first wording, and 5 the second with the number filled in:
 * "5 logs to certify".
 */
const counted = (what: keyof typeof COUNTED, count: number) =>
  count > 0 && text(COUNTED[what][count === 1 ? 0 : 1], count)

/** A line is short; a tap on it shows the whole explanation. */
const tells = (more: string) => () => showMessage(text(more))

/**
 * Joins all changes into one line, such as "Trailer: 512, Co-Driver: None (from the office)". An
 * empty name reads "None", as when the office has taken the trailer off.
 */
function newFromCarrier(): string | false {
  const changed = changedByCarrier().map(({ what, name }) => `${LABELS[what]()} ${name || text('None')}`)
  return changed.length > 0 && text('{0} (from the office)', changed.join(', '))
}

/**
 * Functions and not finished texts, so that the vehicle type and the language are those of the
 * moment of display. The `Record` type makes the compiler ask for a label when `Changed` gains a
 * member.
 */
const LABELS: Record<Changed, () => string> = {
  routeTractorID: () => `${text(getVehicleType())}:`,
  routeTrailerID: () => `${text('Trailer')}:`,
  routeCoDriverID: () => text('Co-Driver:'),
}

/**
 * A special move follows the duty in brackets, as in "On Duty (Yard Moves)".
 */
function presentDuty(): string {
  const name = text(getStatusDesc(duty.currentDuty) ?? '')
  return duty.moveType === NO_MOVE ? name : `${name} (${moveName(duty.moveType)})`
}

/** Below the hours on the home page, the most important first: what is wrong, then who waits for the driver, then what he must settle. */
export const MUST_KNOW: LineOf<{ now: number }>[] = [
  {
    text: () => movesBesideLog() && text('The truck moves, and you are {0}', presentDuty()),
    tone: 'warning',
  },
  { text: () => isKeyDoubted() && text(OTHER_PHONE), tone: 'warning', tap: signInAgain },
  { text: () => dutyClock.isBehind && text(CLOCK_BEHIND), tone: 'warning' },
  {
    // The line states the fact only; the tap adds what to do about it.
    text: () => locationAccess.isDenied && text('Location is denied to this app.'),
    tone: 'warning',
    tap: tells('Location is denied. Allow it for this app in the phone’s settings.'),
  },
  {
    // Needs both conditions: before the hours are first computed there is no figure on the page
    // that could be too high.
    text: () => earlierDays.areMissing && showsHours() && text('You may have fewer hours left than shown.'),
    tone: 'warning',
    tap: tells(INCOMPLETE),
  },
  {
    // Rounded before counting, so less than half a minute gives 0 and no line, while 0.5 already
    // reads as 1 minute.
    text: () => counted('unidentified', Math.round(minutesUnassigned(todayMidnight()))),
    tone: 'warning',
    tap: () => openUnassignedDriving(),
  },
  MESSAGES_LINE,
  { text: newFromCarrier, tap: goToRouteDetails },
  {
    // No `tone` from here on where the matter merely waits for the driver; the warnings stand
    // above.
    text: () => counted('changes', officeMessages.changeRequestCount),
    tap: goToChangeRequests,
  },
  { text: () => counted('uncertified', certification.certDayList.length), tap: certifyMultipleLogs },
  {
    // Asked anew at each display, so the line goes once the data is complete.
    text: () => checkMissingDataForFMCSA() && text('Missing Roadside Inspection Info'),
    tap: viewMissingDataForFMCSA,
  },
  { text: ({ now }) => splitNotice(hoursLeft, now) },
]
