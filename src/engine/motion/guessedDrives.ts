// A truck whose engine isn't heard may be driving with a dead device, or its driver rides in another car at work. The log then guesses that he
// drives. If the engine is heard again, and tells no more miles than before, the truck has stood all the time: the driver is asked.
import { getVehicleType } from '../../config/facts/ruleChoices.ts'
import {
  correctLastMiles,
  isBelieved,
  NO_TRUCK,
  type Reading,
  told,
  wayBetween,
} from '../../config/lookups/odometerReadings.ts'
import { countTo } from '../../config/lookups/routeOdometers.ts'
import { isEngineKnownHere, isEngineOfRoute } from '../../config/lookups/whoseEngine.ts'
import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { record } from '../../core/record.ts'
import { type RaisedPrompt, raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { signal } from '../../core/signal.ts'
import { KM_CONV, MINUTE } from '../../core/text/units.ts'
import { dayDelta, roundLastMin, todayMidnight } from '../../core/time/clock.ts'
import { dayAndTime, timeOfDay } from '../../core/time/dateTexts.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { removeLogSignOff } from '../../elog/certification.ts'
import { changeDay, readDay } from '../../elog/changeDay.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { withDuty } from '../../elog/plans/withDuty.ts'
import { said, saidAt } from '../../elog/rows/claim.ts'
import { byStart, type DayRow, isDutyRow, isRecordedDriving, planTo } from '../../elog/rows/dayRows.ts'
import { text } from '../../i18n/text.ts'
import { leaveStops } from '../../location/stops/followStops.ts'
import { knownVisits, setVisits } from '../../location/stops/routeDay.ts'
import { isHalt, REST, stoodOn } from '../../location/stops/visits.ts'
import { handedIn } from '../../location/track/keepPosition.ts'
import { hearing, tellsSpeed } from '../../records/engine/engineHeard.ts'
import { duty, NO_MOVE } from '../../records/log/duty.ts'
import { DRIVING, type ElogRow, ON_DUTY, RECORDED } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'
import { readingsBetween } from '../upkeep/readings.ts'
import { dutyWished } from '../wishes.ts'
import { isTruckMoving } from './speeds.ts'
import { pickListedTruck } from './truck/listedTrucks.ts'

/** `last`: what it told when it was last heard. `goneAt`: when it last told that the truck had gone on unheard. */
const engine = record<{ last: Reading; goneAt: number; question?: RaisedPrompt }>(() => ({
  last: { ...told },
  goneAt: 0,
}))

/** A device with Wi-Fi falls silent each minute, while the truck drives on. */
export const BETWEEN_TURNS = 2 * MINUTE

/** A device that hears nothing of its engine may repeat an old odometer. */
const isHeard = () =>
  tellsSpeed() && !isDue(told.at, hearing.patience) && (isEngineOfRoute() || isEngineKnownHere())

/** The truck's engine is heard for the first time, or after a silence. */
export const heardAnew = signal<Reading>()

/** Call it every few seconds, also while the driver rests: he is asked about his ride home as soon as he is back in his truck. */
export function correctGuesses(): void {
  if (!isHeard()) return
  const { last } = engine
  if (last.truck === told.truck && wayBetween(last.miles, told.miles) > LAST_YARDS) engine.goneAt = Date.now()
  engine.last = { ...told }
  if (last.truck === told.truck && !isDue(last.at, BETWEEN_TURNS)) return
  heardAnew.emit({ ...told })
  void lookAtGuesses()
  // Only now the phone is known to be in the truck. If it stands, it tells no new position for minutes.
  if (handedIn.lastTabletPosition) leaveStops(handedIn.lastTabletPosition)
}

/** An engine that was switched off at once hasn't told its last yards, which may turn the odometer. */
const LAST_YARDS = 1

/** The phone guesses a drive only at more than 15 mph: within this time, an odometer has told a new mile. */
const TIME_OF_A_MILE = 5 * MINUTE

/** In days. Who forgets Off Duty may drive another truck for a week. */
const DAYS_AWAY = 8

const YES = 1

/**
 * The driver has ridden in another car, or has driven a truck that he hadn't named: only he knows it. The log keeps the drives until he answers. If
 * the question goes unanswered, it comes back when the engine is heard anew, unless he has driven his own truck since. Call it also when the device
 * has told that the engine was started: the truck may have set off before the phone heard it.
 */
export async function lookAtGuesses(): Promise<void> {
  if (!isHeard()) return
  const [firstDay, lastDay] = [dayDelta(todayMidnight(), -DAYS_AWAY), todayMidnight()]
  const truck = routeData.routeTractorID
  const tappedAt = roundLastMin(routeData.wheelSaidAt)
  const onRoad = await heardOnRoad(truck, firstDay)
  const now = { ...told, truck, at: Date.now(), goneAt: engine.goneAt, tappedAt, onRoad }
  // A truck that moves may have set off just before its engine was heard.
  const until = now.at - (isTruckMoving() ? TIME_OF_A_MILE : 0)
  const ride = guessesBeside(await readDay(firstDay, { lastDay }), now, until)
  if (!ride) return
  endRideNow()
  const button = await askAbout(ride.guesses)
  if (button === 0) return

  // If he doesn't choose one, it stays that of the route.
  const driven =
    button === YES ? ((await pickListedTruck(`Choose a ${getVehicleType()}`))?.ID ?? truck) : NO_TRUCK
  const changed = await changeDrives(firstDay, (rows) => withAnswer(rows, now, driven, until))
  for (const day of changed) correctLastMiles(truck, day, ride.heard.miles)
  if (driven !== NO_TRUCK || changed.length === 0) return
  goesOnStanding(ride.guesses[0].starttime, ride.heard.at + MINUTE)
  await saveEldEdits('Driving taken back: the engine tells that the truck has stood', { type: AUDIT_NOTE })
}

/** The driver is back in his truck. What the phone has made of the other car's way ends here: its miles, and a drive that still runs. */
function endRideNow(): void {
  // From there, the engine's odometer might not be believed.
  if ((routeData.routeODEnd ?? 0) > told.miles) countTo(told.miles)
  const isGuess = duty.currentDuty === DRIVING && duty.chosenDuty !== DRIVING
  if (isGuess && !isTruckMoving()) dutyWished.emit({ to: ON_DUTY })
}

/** 0 if the question was withdrawn. */
async function askAbout(guesses: DayRow[]): Promise<number> {
  engine.question?.withdraw()
  const begin = dayAndTime(guesses[0].starttime)
  const end = timeOfDay(guesses.at(-1)!.endtime)
  engine.question = raisePrompt({
    title: 'MOTION DETECTED',
    msg: text('{0} to {1}: your phone moved, and your truck stood. Did you drive a truck then?', begin, end),
    buttons: ['Yes', 'No'],
    // Each evening somebody rides home who has forgotten to go off duty. Few drive a truck that they haven't named.
    main: 1,
  })
  return (await engine.question.answer).button
}

/** Answers with the log days that have changed. The driver may have signed what his log had only guessed: he signs it anew. */
async function changeDrives(firstDay: number, answered: (rows: DayRow[]) => DayRow[]): Promise<number[]> {
  const options = { lastDay: todayMidnight() }
  const plan = (rows: ElogRow[]) => planTo(rows, answered(rows))
  const { inserts, updates, deletes } = plan(await readDay(firstDay, options))
  const days = [...new Set([...inserts, ...updates, ...deletes].map(({ logdate }) => logdate))]
  for (const day of days) await removeLogSignOff(day)
  return (await changeDay(firstDay, plan, options)) === 'changed' ? days : []
}

/**
 * Wherever the driver halted on his ride, his truck hasn't left its stop. He may have set off with it since. Who was away for a night
 * has left that stop: his visit ended then.
 */
function goesOnStanding(since: number, until: number): void {
  const before = knownVisits().filter(({ came }) => came < until)
  const later = knownVisits().filter(({ came }) => came >= until)
  const halt = before.findLast((visit) => isHalt(visit) && visit.came < since)
  if (!halt?.left || until - halt.left > REST) return
  setVisits([...stoodOn(before, halt, before.findLast(isHalt)?.left), ...later])
  void storeJobState()
}

type Heard = { at: number; miles: number }

/** What the truck's device has recorded, also while other drivers had it: the carrier sends that. It tells with which odometer they set off. */
async function heardOnRoad(truck: number, since: number): Promise<Heard[]> {
  const readings = (await readingsBetween(since, Date.now())) ?? []
  return readings
    .filter(({ assetid, km, kmh }) => assetid === truck && km > 0 && kmh > 0)
    .map(({ at, km }) => ({ at, miles: Math.round(km / KM_CONV) }))
}

/**
 * The drives that the phone has guessed before `goneAt` were the truck's own. The one that begins at `tappedAt` is no guess: the driver has tapped
 * Driving, and may not have set off yet.
 */
type Standing = Heard & { truck: number; goneAt: number; tappedAt: number; onRoad: Heard[] }

/**
 * Finds the drives that the phone has guessed, and that weren't the truck's own: the driver rode in another car. An example: the log has the truck at
 * 256,400 before a guessed drive at 17:00. Its engine tells 256,400 the next morning, so the truck has `stood` all that time.
 *
 * The phone may hear the engine only when the truck has gone on. So what its device has recorded on the road (`onRoad`) counts, too. Only drives behind
 * the last recorded one are looked at, and only those that began before `until`. What the driver has entered later is his word.
 */
function guessesBeside(rows: DayRow[], now: Standing, until: number) {
  const own = rows.toSorted(byStart).filter(({ assetid }) => assetid === now.truck)
  let before = 0
  for (const heard of [...now.onRoad, now]) {
    // Within these minutes, a truck on the road hasn't told its first mile yet.
    const end = heard === now ? until : heard.at - TIME_OF_A_MILE
    const recorded = own.findLast((row) => isRecordedDriving(row) && row.starttime < end)
    const since = Math.max(recorded?.endtime ?? 0, before, heard === now ? now.goneAt : 0)
    const unheard = own.filter(({ starttime }) => starttime >= since && starttime < heard.at)
    const guesses = unheard.filter(
      (row) =>
        row.status === DRIVING &&
        row.starttime < end &&
        row.starttime !== now.tappedAt &&
        saidAt(row) < row.starttime + MINUTE,
    )
    const ride = unheard.indexOf(guesses[0])
    // The ride's own odometer may hold what the truck has driven while no app ran, or the driver's next phone has counted it on from an older one.
    const begin = (unheard.slice(0, ride).findLast((row) => row.odometer) ?? guesses[0])?.odometer ?? 0
    const stood = Math.min(begin, heard.miles)
    // Far below, it is another dashboard's count.
    const hasStood = heard.miles - stood <= LAST_YARDS && isBelieved(stood, begin)
    if (guesses.length > 0 && hasStood) return { guesses, stood, heard, standing: unheard.slice(ride) }
    before = heard.at
  }
  return undefined
}

/** `driven`: the truck that the driver has driven meanwhile. If it is `NO_TRUCK`, the guesses become what he did before them. */
export function withAnswer(rows: DayRow[], now: Standing, driven: number, until = now.at): DayRow[] {
  const ride = guessesBeside(rows, now, until)
  if (!ride) return rows
  const { guesses, stood, standing } = ride
  const others = rows
    .filter((row) => !guesses.includes(row))
    .map((row) => (standing.includes(row) && row.odometer ? { ...row, odometer: stood } : row))
  // Nobody knows that of another truck.
  const odometer = [NO_TRUCK, now.truck].includes(driven) ? stood : null
  return guesses.reduce((day, guess) => {
    const before = day.toSorted(byStart).findLast((row) => isDutyRow(row) && row.starttime < guess.starttime)
    const did =
      driven === NO_TRUCK ? insteadOf(guess, before) : said({ ...guess, assetid: driven }, Date.now())
    return withDuty(day, { ...did, odometer }, NO_MOVE)
  }, others)
}

function insteadOf({ rowid: _, ...guess }: DayRow, before?: DayRow): DayRow {
  const { logdate, starttime, endtime, reason } = guess
  if (before && before.status !== DRIVING)
    return { ...before, rowid: undefined, logdate, starttime, endtime, reason }
  return said({ ...guess, status: ON_DUTY, eventstatus: RECORDED }, starttime)
}
