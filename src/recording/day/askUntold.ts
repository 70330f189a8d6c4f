// What a driver who was at work did while nobody listened: the odometer tells it, or he is asked.
import { closeSilence, openSilences, type Silence, type Stand } from '../../config/facts/silences.ts'
import { told } from '../../config/lookups/odometerReadings.ts'
import { isConfigTrue } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { record } from '../../core/record.ts'
import { pushPage } from '../../core/screen/pages/pageStack.ts'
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
import { roadNow } from '../../link_wifi_ble/road.ts'
import { milesApart } from '../../location/stops/geofences.ts'
import { turns } from '../../platform/turns.ts'
import { engineHeard, hearing, remembersDrives } from '../../records/engine/engineHeard.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { duty, isRestAssumed, NO_MOVE } from '../../records/log/duty.ts'
import { DRIVING, type Duty, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { afterDriving, LONGEST_ABSENCE, SHORTEST_NIGHT } from '../../records/log/hisWord.ts'
import { answerExpected, hasDrivenOn, SHORTEST_PAUSE } from '../../records/log/pause.ts'
import { beforePause, lastPosition } from '../../records/route/lastPosition.ts'
import { isTeamToday, routeData } from '../../records/route/routeData.ts'
import { isClockBehind } from '../clock/trustedClock.ts'
import { setCurrentDuty } from '../dutyChange.ts'
import { addEndOfDrive } from '../unidentified/missedDriving.ts'
import { isUnsaid, recordedSince, tellUntold, untoldUntil } from './tellUntold.ts'
import { isTodayReady } from './todayReady.ts'

const { after, cancel } = ownTimers()

const question = record<{ asked?: RaisedPrompt }>(() => ({}))

/** One question after the other: the app may have ended twice in a short time. */
const inTurn = turns()

/** No button stands out. */
const NONE = -1

const YES = 1

/**
 * True if he has answered, and the phone has stored that. If another prompt takes the question's place, or the app restarts, the driver is asked
 * again. `main`: the likeliest answer. A quick tap must not make a rest of his work, nor work of his drive.
 */
async function ask(silence: Silence, since: number, main: Duty): Promise<boolean> {
  const isNewPhone = silence.truck !== undefined
  // If the truck stands now, he had arrived by the time that the phone was heard again. Else the question opens when it does.
  const droveUntil = isTruckMoving() ? Date.now() + MINUTE / 2 : silence.until
  const [today, driver] = [todayMidnight(), getPeopleID()]
  const rows = await readDay(dayDelta(since, 0), { lastDay: today })
  // One answer can't tell a drive and the night behind it.
  const night = openSilences().find(
    ({ from, until }) => from > silence.from && until - from >= SHORTEST_NIGHT,
  )
  const toldFrom = Math.min(untoldUntil(rows, since), night?.from ?? Infinity)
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
  // The driver hasn't chosen another duty while he was asked. Nor has he said what the sign-in on a new phone has written. If the log tells
  // something since, the rest that is assumed now is that of a later pause, of which he is asked next. What he has said on another phone since counts more.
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

const lookBack = () =>
  inTurn(async () => {
    while (openSilences().length > 0 && (await isSettled(openSilences()[0]))) closeSilence()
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
 * How far the truck has gone in the first open silence: by the `miles` of its engine, or by where the phone was before and after. These miles may have
 * been driven while the engine was silent before, before the next silence began, or since the phone was heard again. Then it has gone no farther than the phone.
 */
function wayIn({ until, woke }: Silence, before: Stand, miles?: number): number | undefined {
  const apart = before.lat !== 0 && woke ? milesApart(before, woke) : undefined
  const isSure = !before.hasMovedSince && beforePause.at < until && Number(miles) > JUST_SET_OFF
  return isSure || apart === undefined ? miles : Math.min(apart, miles ?? apart)
}

/** Within this time, an old device is heard again. */
const NEXT_TURN = 6 * MINUTE

/** Whether the log tells what the driver did in that time, or he has answered. */
async function isSettled(silence: Silence): Promise<boolean> {
  const { from, until, hasDriven, stand, truck } = silence
  await isTodayReady()
  // He hasn't answered for a night, and the log's repair has filled the time. But of a drive, only he knows.
  if (!hasDriven && until < todayMidnight() && isDue(until, SHORTEST_NIGHT)) return true
  if (!stand) return ask(silence, from, ON_DUTY)
  if (truck && until - from < LONGEST_ABSENCE && !isTeamToday()) await addEndOfDrive(from, truck)
  const miles = milesSince(stand, until)
  const way = wayIn(silence, stand, miles)
  // If nobody knows, the driver of a new phone isn't asked.
  const hasMoved = way === undefined ? truck === undefined : way > SHORTEST_DRIVE
  // A phone that is elsewhere now may have ridden in another car. That of a team's driver has ridden in their truck.
  const isTrucksWay = miles !== undefined || truck !== undefined || isTruckMoving() || isTeamToday()
  const next = roundNextXMin(from, 1)
  const duties = (await readDay(dayDelta(from, 0), { lastDay: todayMidnight() })).filter(tellsTime)
  const row = duties.find(({ status, endtime }) => status !== DRIVING && endtime > next + MINUTE)
  // An old device has a Wi-Fi of its own, which the phone joins by turns, and may have joined since.
  const isByTurns = roadNow() === 'access point'
  const isHeard = engineHeard() === 'talks' || (isByTurns && hearing.spokeAt >= until)
  const wasAtWork = row !== undefined && (row.status === ON_DUTY || isAssumed(row))
  // Who rests may have ridden in his own car. Only the engine can tell.
  const isInDoubt = hasMoved && !wasAtWork && !remembersDrives()
  const isAwaited = (isByTurns || isInDoubt) && !isHeard && !isDue(until, NEXT_TURN)
  // The log doesn't reach so far yet: the phone is full, its clock is behind, or an officer has it.
  if (!row || duties.at(-1)!.endtime <= until || isClockBehind() || isAwaited) {
    after(LOOK_BACK, MINUTE, lookBack)
    return false
  }
  // If the app ended in the minute in which he tapped, that minute is his word.
  const since = Math.max(next, row.starttime, saidAt(row) + MINUTE)
  if (since >= until || !isUnsaid(row, since)) return true
  // In a team, the other one may have taken the wheel for longer. Under the older rule for recorders, the driver enters missing driving himself.
  const arrived = isTruckMoving() ? Date.now() : until
  const isShort = Math.min(row.endtime, untoldUntil(duties, since)) - since < SHORTEST_PAUSE
  const isProven = hasDriven && hasDrivenOn(arrived - from, miles) && (isShort || !isTeamToday())
  if (isProven && !isConfigTrue('ALLOW_DRIVE_UPDATE')) {
    const outcome = await tellUntold(since, DRIVING, arrived, recordedSince(since))
    // Only now it is known how long the driver drove on. A rest that he had chosen before that may be forgotten.
    const drive = duties.findLast(({ status, endtime }) => status === DRIVING && endtime <= since)
    const isOver = duty.currentDuty <= SLEEPER && duty.chosenAt < since
    if (drive && isOver && !afterDriving(duty, { since: drive.starttime, until: arrived }).isChosen)
      await setCurrentDuty(ON_DUTY, { at: arrived, isNoticed: true })
    return outcome !== 'failed'
  }
  const shown = {
    ms: until - since,
    hasDriven,
    hasMoved,
    isHisWay: isTrucksWay && wasAtWork && !routeData.coDriverNotDriving,
    // In a team, the other phone may have emptied its memory.
    isRemembered: isHeard && remembersDrives() && !isTeamToday(),
    isRestAssumed: isAssumed(row) && truck === undefined,
  }
  const main = answerExpected(shown, duty)
  if (main !== undefined) return ask(silence, since, main)
  // While the engine was silent before, the phone may have counted on, and his log tells these miles.
  const unlogged = Math.min(miles ?? 0, obdData.lastTruckDistance - (row.odometer ?? 0))
  if (!wasAtWork && hasMoved && !shown.isRemembered && satInTruck(silence, unlogged)) await askIfDrove(since)
  return true
}

/**
 * Whether he sat in his truck, and only he knows when: phone and truck have gone as far. Others may have driven the truck of who wakes elsewhere. A
 * drive that has left no time for a halt is listed as unidentified.
 */
function satInTruck({ from, until, stand, woke, truck }: Silence, miles: number): boolean {
  const apart = woke && stand && truck === undefined ? milesApart(stand, woke) : 0
  const isOwn = duty.moveType === NO_MOVE && !isTeamToday()
  return isOwn && miles > SHORTEST_DRIVE && 2 * apart > miles && !hasDrivenOn(until - from, apart)
}

/** By his log he has rested. He enters that drive himself. */
async function askIfDrove(since: number): Promise<void> {
  question.asked = raisePrompt({
    title: 'DID YOU DRIVE?',
    msg: text(
      'Your truck has moved since {0}, but your log has a rest. If you drove, correct your log.',
      beginText(since, Date.now()),
    ),
    buttons: ['Yes', 'No'],
  })
  const { button } = await question.asked.answer
  if (button === YES) await pushPage('elogedit')
}

/** Call it when another driver signs in. */
export function withdrawQuestion(): void {
  question.asked?.withdraw()
  cancel(LOOK_BACK)
}
