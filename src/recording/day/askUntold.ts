// What a driver who was at work did while nobody listened: the odometer tells it, or he is asked.
import { closeSilence, openSilences, type Silence, type Stand } from '../../config/facts/silences.ts'
import { type Reading, told } from '../../config/lookups/odometerReadings.ts'
import { isConfigTrue } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { record } from '../../core/record.ts'
import { type RaisedPrompt, raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { MINUTE } from '../../core/text/units.ts'
import { dayDelta, roundNextXMin, todayMidnight } from '../../core/time/clock.ts'
import { beginText } from '../../core/time/dateTexts.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { readDay } from '../../elog/changeDay.ts'
import { answered, isAssumed, saidAt } from '../../elog/rows/claim.ts'
import { tellsTime } from '../../elog/rows/dayRows.ts'
import { lastMovedAt } from '../../engine/motion/motionTest.ts'
import { isTruckMoving } from '../../engine/motion/speeds.ts'
import { text } from '../../i18n/text.ts'
import { milesApart } from '../../location/stops/geofences.ts'
import { turns } from '../../platform/turns.ts'
import { engineHeard, remembersDrives } from '../../records/engine/engineHeard.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { duty, isRestAssumed } from '../../records/log/duty.ts'
import { DRIVING, type Duty, type ElogRow, ON_DUTY } from '../../records/log/elogRow.ts'
import { SHORTEST_NIGHT } from '../../records/log/hisWord.ts'
import { answerExpected, hasDrivenOn, SHORTEST_PAUSE, type Shown } from '../../records/log/pause.ts'
import { beforePause, lastPosition } from '../../records/route/lastPosition.ts'
import { isTeamToday, routeData } from '../../records/route/routeData.ts'
import { isClockBehind } from '../clock/trustedClock.ts'
import { setCurrentDuty } from '../dutyChange.ts'
import { addEndOfDrive } from '../unidentified/missedDriving.ts'
import { askIfDrove, noteHeard, withdrawRestQuestion } from './askIfDrove.ts'
import { isUnsaid, recordedSince, tellUntold, untoldUntil } from './tellUntold.ts'
import { isTodayReady } from './todayReady.ts'

const { after, cancel } = ownTimers()

const question = record<{ asked?: RaisedPrompt }>(() => ({}))

/** One question after the other: the app may have ended twice in a short time. */
const inTurn = turns()

/** No button stands out. */
const NONE = -1

/**
 * True if he has answered, and the phone has stored that. If another prompt takes the question's place, or the app restarts, the driver is asked
 * again. `main`: the likeliest answer. A quick tap must not make a rest of his work, nor work of his drive.
 */
async function ask(silence: Silence, since: number, main: Duty): Promise<boolean> {
  const isNewPhone = silence.truck !== undefined
  const droveUntil = arrivedAt(silence.until)
  const [today, driver] = [todayMidnight(), getPeopleID()]
  const rows = await readDay(dayDelta(since, 0), { lastDay: today })
  const toldFrom = untoldUntil(rows, since)
  question.asked = raisePrompt({
    title: 'LOG IS NOT UP TO DATE',
    msg:
      since === today
        ? 'Your log has not been updated since midnight? What duty status should it be set to?'
        : text(
            'Your log has not been updated from {0} to {1}? What duty status should it be set to?',
            beginText(since, Date.now()),
            beginText(Math.min(Date.now(), toldFrom), Date.now()),
          ),
    buttons: ['Off Duty', 'Sleeper', 'Driving', 'On Duty'],
    // A colleague may have opened this tablet: one quick tap must not make hours of work for a driver who is at home.
    main: main === ON_DUTY ? NONE : main,
  })
  const { button } = await question.asked.answer
  if (driver !== getPeopleID()) return false
  if (button === 0) return ask(silence, since, main)
  const did = (button - 1) as Duty
  const until = Math.min(did === DRIVING ? droveUntil : toldFrom, Date.now())
  // What his last phone knows of that time counts more.
  const outcome = await tellUntold(since, did, until, {
    ...(isNewPhone && { claim: answered }),
    hasArrived: silence.hasDriven && !isTeamToday(),
  })
  // His answer is also what he does now, unless he has said something newer: by a tap while he was asked, or on another phone. If the log tells a
  // later duty (`toldFrom`), the rest that is assumed now belongs to a later pause, of which he is asked next.
  if (isNewPhone ? duty.chosenAt < since : isRestAssumed() && toldFrom === Infinity)
    await setCurrentDuty(did === DRIVING ? ON_DUTY : did, { at: Math.min(until, toldFrom), saidAt: since })
  return outcome !== 'failed'
}

/** Where the driver's truck stands, as far as this phone knows: its engine's odometer in miles, and the place. */
export const standOfTruck = () => ({
  odometer: obdData.lastTruckDistance,
  of: told.engine,
  hasMovedSince: Math.max(lastMovedAt(), beforePause.until) > obdData.lastTruckDistanceTimeStamp + MINUTE,
  lat: lastPosition.lat,
  lon: lastPosition.lon,
})

const LOOK_BACK = 'what he did'

/**
 * A silence has ended. In a minute the truck has been heard, and the driver is asked what only he can tell. If the phone had woken for some
 * seconds only, he is asked once it is awake again.
 */
export function lookBackLater(): void {
  after(LOOK_BACK, MINUTE, lookBack)
}

/** The truck's engine is heard again. If its device remembers no drives, only the odometer tells them. */
export function lookBackFrom(heard: Reading): void {
  if (remembersDrives()) return
  noteHeard(heard)
  lookBackLater()
}

const lookBack = () =>
  inTurn(async () => {
    if (isClockBehind()) return lookBackLater()
    while (openSilences().length > 0 && (await isSettled(openSilences()[0]))) closeSilence()
    if (openSilences().length === 0) await askIfDrove()
  })

/** How far his truck has gone since, by its engine. Undefined while that isn't heard, or wasn't before. */
function milesSince({ odometer, of }: Stand, until: number): number | undefined {
  const { lastTruckDistance: miles, lastTruckDistanceTimeStamp: at } = obdData
  const isHeard = Math.min(odometer, miles) > 0 && at >= until
  return isHeard && (!of || [told.truck, told.engine].includes(of)) ? miles - odometer : undefined
}

/** In miles. So far the truck may have gone since the phone was heard again. */
const JUST_SET_OFF = 2

/** In miles: two or three minutes in traffic. */
const SHORTEST_DRIVE = 1.25

/**
 * How far the truck has gone in the first open silence. Its engine's `miles` tell it, if they can't have been driven before or after that (`isSure`).
 * Else it has gone no farther than the phone has.
 */
function wayIn({ woke }: Silence, before: Stand, miles?: number): number | undefined {
  const apart = before.lat !== 0 && woke ? milesApart(before, woke) : undefined
  const isSure = !before.hasMovedSince && Number(miles) > JUST_SET_OFF
  return isSure || apart === undefined ? miles : Math.min(apart, miles ?? apart)
}

/** Whether the log tells what the driver did in that time, or he has answered. */
async function isSettled(silence: Silence): Promise<boolean> {
  const { from, until, hasDriven, stand, truck } = silence
  await isTodayReady()
  // He hasn't answered for a night, and the log's repair has filled the time. But of a drive, only he knows.
  if (!hasDriven && isDue(until, SHORTEST_NIGHT)) return true
  if (!stand) return ask(silence, from, ON_DUTY)
  if (!isTeamToday()) await addEndOfDrive(from, truck)
  const duties = (await readDay(dayDelta(from, 0), { lastDay: todayMidnight() })).filter(tellsTime)
  // The log doesn't reach so far yet: the phone is full, or an officer has it.
  if (duties.every(({ endtime }) => endtime <= until)) {
    lookBackLater()
    return false
  }
  const untold = untoldIn(silence, duties)
  if (!untold) return true
  const miles = milesSince(stand, until)
  if (hasDriven && isDriveProven(silence, untold, miles)) return tellDrive(untold.since, until)
  const main = answerExpected(whatIsKnown(silence, stand, untold, miles), duty)
  return main === undefined || ask(silence, untold.since, main)
}

/** `row`: the duty of which nobody has said whether it went on, `since` when, and `to` when. */
type Untold = { row: ElogRow; since: number; to: number }

/** What the log doesn't tell of that time. */
function untoldIn({ from, until }: Silence, duties: ElogRow[]): Untold | undefined {
  const next = roundNextXMin(from, 1)
  const row = duties.find(({ status, endtime }) => status !== DRIVING && endtime > next + MINUTE)
  if (!row) return undefined
  // If the app ended in the minute in which he tapped, that minute is his word.
  const since = Math.max(next, row.starttime, saidAt(row) + MINUTE)
  const to = Math.min(row.endtime, untoldUntil(duties, since))
  return since < until && isUnsaid(row, since) ? { row, since, to } : undefined
}

/** If the truck moves now, he has driven until now. Else he had arrived by the time that the phone was heard again. */
const arrivedAt = (until: number) => (isTruckMoving() ? Date.now() : until)

/**
 * The miles leave no time for a halt. In a team, the other one may have taken the wheel for longer. Under the older rule for recorders, the driver
 * enters missing driving himself.
 */
const isDriveProven = ({ from, until }: Silence, { since, to }: Untold, miles?: number) =>
  hasDrivenOn(arrivedAt(until) - from, miles) &&
  (to - since < SHORTEST_PAUSE || !isTeamToday()) &&
  !isConfigTrue('ALLOW_DRIVE_UPDATE')

const tellDrive = async (since: number, until: number) =>
  (await tellUntold(since, DRIVING, arrivedAt(until), recordedSince(since))) !== 'failed'

/** From which follows what he has most likely done. */
function whatIsKnown(silence: Silence, stand: Stand, { row, since }: Untold, miles?: number): Shown {
  const { until, hasDriven, truck } = silence
  const isNewPhone = truck !== undefined
  const way = wayIn(silence, stand, miles)
  // A phone that is elsewhere now may have ridden in another car. That of a team's driver has ridden in their truck.
  const isTrucksWay = miles !== undefined || isNewPhone || isTruckMoving() || isTeamToday()
  const wasAtWork = row.status === ON_DUTY || isAssumed(row)
  return {
    ms: until - since,
    hasDriven,
    // If nobody knows, the driver of a new phone isn't asked.
    hasMoved: way === undefined ? !isNewPhone : way > SHORTEST_DRIVE,
    isHisWay: isTrucksWay && wasAtWork && !routeData.coDriverNotDriving,
    // In a team, the other phone may have emptied its memory.
    isRemembered: engineHeard() === 'talks' && remembersDrives() && !isTeamToday(),
    isRestAssumed: isAssumed(row) && !isNewPhone,
  }
}

/** Call it when another driver signs in. */
export function withdrawQuestion(): void {
  question.asked?.withdraw()
  withdrawRestQuestion()
  cancel(LOOK_BACK)
}
