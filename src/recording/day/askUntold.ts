// What a driver who was at work did while nobody listened: the odometer tells it, or he is asked.
import { told } from '../../config/lookups/odometerReadings.ts'
import { configNumber, isConfigTrue, storeSettings } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { record } from '../../core/record.ts'
import { type RaisedPrompt, raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { HOUR, MINUTE } from '../../core/text/units.ts'
import { dayDelta, roundNextXMin, todayMidnight } from '../../core/time/clock.ts'
import { beginText } from '../../core/time/dateTexts.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { readDay } from '../../elog/changeDay.ts'
import { answered, isAssumed, saidAt } from '../../elog/rows/claim.ts'
import { tellsTime } from '../../elog/rows/dayRows.ts'
import { isTruckMoving } from '../../engine/motion/speeds.ts'
import { text } from '../../i18n/text.ts'
import { milesApart } from '../../location/stops/geofences.ts'
import { handedIn } from '../../location/track/keepPosition.ts'
import { turns } from '../../platform/turns.ts'
import { engineHeard, remembersDrives } from '../../records/engine/engineHeard.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { duty, isRestAssumed } from '../../records/log/duty.ts'
import { DRIVING, type Duty, ON_DUTY } from '../../records/log/elogRow.ts'
import { SHORTEST_NIGHT } from '../../records/log/hisWord.ts'
import { answerExpected, SHORTEST_PAUSE } from '../../records/log/pause.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { isTeamToday, routeData } from '../../records/route/routeData.ts'
import { setCurrentDuty } from '../dutyChange.ts'
import { noteUnheardRide } from '../moves/seat.ts'
import { isUnsaid, tellUntold, untoldUntil } from './tellUntold.ts'
import { isTodayReady, type Silence } from './todayReady.ts'

const { after } = ownTimers()

/** `silences`: those that he hasn't been asked about yet. */
const question = record<{ asked?: RaisedPrompt; silences: Silence[] }>(() => ({ silences: [] }))

/** One question after the other: the app may have ended twice in a short time. */
const inTurn = turns()

/** No button stands out. */
const NONE = -1

/** `main`: the likeliest answer. A quick tap must not make a rest of his work, nor work of his drive. */
type Question = {
  since: number
  main: Duty
  /** When the truck is known to have stood, if it has since. */
  stoodAt?: number
  isNewPhone?: boolean
}

/**
 * Asks what the last run has left open. After a night it doesn't any more: the log's repair fills the time. It proposes no answer: the driver
 * may have gone off duty since.
 */
export const askUntold = () =>
  inTurn(async () => {
    const since = configNumber('DAY_BEGUN_UNTOLD')
    if (since < todayMidnight() && Date.now() - since > SHORTEST_NIGHT)
      await storeSettings({ DAY_BEGUN_UNTOLD: 0 })
    else await ask({ since, main: ON_DUTY })
  })

/** If another prompt takes the question's place, or the app restarts, the driver is asked again. */
async function ask(about: Question): Promise<void> {
  const { since, main, stoodAt, isNewPhone } = about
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
  const askedAt = Date.now()
  const { button } = await question.asked.answer
  if (driver !== getPeopleID()) return
  if (button === 0) return ask(about)
  const did = (button - 1) as Duty
  // The question only opens in a truck that isn't seen to move: driving had ended by then. The minute in which it opened is driving if
  // half of it had passed.
  const until = did === DRIVING ? Math.min(stoodAt ?? askedAt + MINUTE / 2, Date.now()) : Date.now()
  // What his last phone knows of that time counts more.
  const outcome = await tellUntold(since, did, until, isNewPhone ? { claim: answered } : {})
  // The driver hasn't chosen another duty while he was asked. Nor has he said what the sign-in on a new phone has written. If the log tells
  // something since, the rest that is assumed now is that of a later pause, of which he is asked next.
  if (isNewPhone ? duty.chosenAt < since : isRestAssumed() && toldFrom === Infinity)
    await setCurrentDuty(did === DRIVING ? ON_DUTY : did, { at: Math.min(until, toldFrom) })
  // On a full phone the answer waits in memory. If the app ends before it is stored, the driver is asked again.
  if (outcome !== 'failed') await storeSettings({ DAY_BEGUN_UNTOLD: 0 })
}

/** Where the driver's truck stands, as far as this phone knows: its engine's odometer in miles, and the place. */
export const standOfTruck = () => ({
  odometer: obdData.lastTruckDistance,
  lat: lastPosition.lat,
  lon: lastPosition.lon,
})

/**
 * It has ended. In a minute the truck has been heard, and the driver is asked what only he can tell. If the phone had woken for some seconds
 * only, he is asked once it is awake again.
 */
export function lookBackLater(silence: Silence): void {
  noteUnheardRide()
  const endedAt = Date.now()
  question.silences.push(silence)
  after('what he did', MINUTE, () => {
    void storeSettings({ DRIVE_LEFT_AT: 0 })
    void askUntold()
    for (const one of question.silences.splice(0)) void lookBack(one, endedAt)
  })
}

/** How far his truck has gone, by its engine. Undefined while that isn't heard, or wasn't before. */
function milesSince({ stand: { odometer }, truck }: Silence, endedAt: number): number | undefined {
  const { lastTruckDistance, lastTruckDistanceTimeStamp } = obdData
  const isHeard = Math.min(odometer, lastTruckDistance) > 0 && lastTruckDistanceTimeStamp >= endedAt
  return isHeard && (!truck || told.truck === truck) ? lastTruckDistance - odometer : undefined
}

/** In miles. So far the truck may have gone since the phone was heard again. */
const JUST_SET_OFF = 2

const FASTEST_MPH = 75

/** 50 miles in 40 minutes: the truck has stood for six minutes at most. 50 miles in an hour: it may have stood for 20. */
const hasDrivenOn = (ms: number, miles = 0) =>
  ms < HOUR && Math.abs(ms - (miles / FASTEST_MPH) * HOUR) < SHORTEST_PAUSE

export async function lookBack(silence: Silence, endedAt = Date.now()): Promise<void> {
  const { from, hasDriven, stand, truck } = silence
  await isTodayReady()
  const miles = milesSince(silence, endedAt)
  const here = handedIn.lastTabletPosition
  const isSeen = stand.lat !== 0 && here && here.receivedAt >= endedAt
  const way = miles ?? (isSeen ? milesApart(stand, here) : undefined)
  // If nobody knows, the driver of a new phone isn't asked.
  const hasMoved = way === undefined ? truck === undefined : way > JUST_SET_OFF
  // A phone that is elsewhere now may have ridden in another car.
  const isTrucksWay = miles !== undefined || truck !== undefined || isTruckMoving()
  const isRemembered = engineHeard() === 'talks' && remembersDrives()
  await inTurn(async () => {
    const next = roundNextXMin(from, 1)
    const duties = (await readDay(dayDelta(from, 0), { lastDay: todayMidnight() })).filter(tellsTime)
    const row = duties.find(({ status, endtime }) => status !== DRIVING && endtime > next + MINUTE)
    // A full phone hasn't stored the rest yet that it assumes.
    if (!row) return isRestAssumed() ? lookBackLater(silence) : undefined
    // If the app ended in the minute in which he tapped, that minute is his word.
    const since = Math.max(next, row.starttime, saidAt(row) + MINUTE)
    if (!isUnsaid(row, since) || row.endtime - since < SHORTEST_PAUSE) return
    // In a team, the other one may have taken the wheel. Under the older rule for recorders, the driver enters missing driving himself.
    const isProven = hasDriven && hasDrivenOn(Date.now() - from, miles) && !isTeamToday()
    if (isProven && !isConfigTrue('ALLOW_DRIVE_UPDATE'))
      return void (await tellUntold(since, DRIVING, Date.now(), { isRecorded: true }))
    const wasAtWork = row.status === ON_DUTY || isAssumed(row)
    const drove = hasMoved && (hasDriven || (isTrucksWay && wasAtWork && !routeData.coDriverNotDriving))
    const pause = { drove, isRemembered, ms: Date.now() - since }
    const main = answerExpected({ ...pause, isRestAssumed: isAssumed(row) && truck === undefined }, duty)
    if (main === undefined) return
    await storeSettings({ DAY_BEGUN_UNTOLD: since })
    // If the truck stands now, he had arrived by the time that the phone was heard again.
    const stoodAt = isTruckMoving() ? undefined : endedAt
    await ask({ since, main, stoodAt, isNewPhone: truck !== undefined })
  })
}

/** Call it when another driver signs in. */
export function withdrawQuestion(): void {
  question.asked?.withdraw()
  question.silences = []
}
