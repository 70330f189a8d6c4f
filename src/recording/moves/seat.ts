// Which of two drivers in a truck drives it. Only they know, and a stop of the co-driver may be the end of his shift, or for fuel. So this
// phone's driver is asked when he goes to work after a rest, and at each stop after the co-driver has driven: his word is of one drive. Until he
// answers, he keeps his seat: but if he drives, he can't answer, and the carrier's word tells it. If both have said that they drive, they are asked again
// at the next stop. Who has never had a co-driver is asked nothing.
import { dutySince } from '../../config/facts/dutySince.ts'
import { configNumber, noteSettings } from '../../config/settings.ts'
import { record } from '../../core/record.ts'
import { type RaisedPrompt, raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { MINUTE } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { timeOfDay } from '../../core/time/dateTexts.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { changeDay } from '../../elog/changeDay.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { said } from '../../elog/rows/claim.ts'
import { planTo, tellsTime } from '../../elog/rows/dayRows.ts'
import { isPhoneRiding, isTruckMoving } from '../../engine/motion/speeds.ts'
import { text } from '../../i18n/text.ts'
import {
  colleagueDrivesSince,
  hasColleagueStopped,
  isColleagueDriving,
  isColleagueFollowed,
  LATEST_WORD,
} from '../../location/coDriver.ts'
import { phoneMotion } from '../../location/motionSpeed.ts'
import { duty } from '../../records/log/duty.ts'
import { DRIVING, type ElogRow, OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { SHORTEST_NIGHT } from '../../records/log/hisWord.ts'
import {
  BY_CABLE,
  BY_CARRIER,
  BY_HIMSELF,
  BY_NOBODY,
  isTeamToday,
  routeData,
} from '../../records/route/routeData.ts'
import { become } from '../dutyChange.ts'

const seat = record(() => ({
  question: undefined as RaisedPrompt | undefined,
  askedAt: 0,
  /** Asks who drove. `doubted`: when the drive began of which he was asked last. */
  doubt: undefined as RaisedPrompt | undefined,
  doubted: 0,
  /** The driver must be asked once the truck stands: he may drive it. */
  mustAsk: false,
  /** When the truck last moved, until its stop has been noticed. */
  movedAt: 0,
  /** Since when the truck has moved while the question is open: the driver may drive it, and can't answer. 0 if it stands. */
  movesSince: 0,
}))

/**
 * The co-driver may have taken the wheel while this driver rested. If today's papers don't name one, the truck must have moved while he lay in its
 * berth.
 */
const mayHaveLeftWheel = () =>
  (isTeamToday() && duty.dutyBefore <= SLEEPER) ||
  (configNumber('HAS_RIDDEN_IN_BERTH') === 1 && configNumber('HAS_CO_DRIVER') === 1)

/** The engine isn't heard beside the driver, and the phone's last speed counts for minutes. Only a phone that moves goes on telling positions. */
const isRolling = () => phoneMotion(Date.now() - MINUTE / 2) === 'moves'

const ask = (msg: string) => raisePrompt({ title: 'DRIVER SELECTION', msg, buttons: ['Yes', 'No'] })

/** Call it when the driver goes to work. */
export async function askWhoDrives(): Promise<void> {
  const hasCoDriver = routeData.coDriverNotDriving || isColleagueDriving() || mayHaveLeftWheel()
  if (!hasCoDriver || routeData.seatSaidBy === BY_CABLE || duty.currentDuty !== ON_DUTY) return
  withdrawSeatQuestion()
  seat.mustAsk = isRolling()
  if (seat.mustAsk) return
  seat.askedAt = Date.now()
  seat.question = ask('Do you want to become the driver?')
  const { button } = await seat.question.answer
  if (button === 0) return
  seat.question = undefined
  // He has the wheel until he rides in the berth again. A driver alone, who has only forgotten to leave Sleeper, isn't asked each time.
  if (button === 1) noteSettings({ HAS_RIDDEN_IN_BERTH: 0 })
  void become({ seat: button === 1 ? 'wheel' : 'beside' })
}

/** Call it when another driver signs in. */
export function withdrawSeatQuestions(): void {
  seat.doubt?.withdraw()
  withdrawSeatQuestion()
}

function withdrawSeatQuestion(): void {
  seat.question?.withdraw()
  Object.assign(seat, { question: undefined, mustAsk: false })
}

export function followColleague(news: 'drives' | 'stopped'): void {
  // The carrier tells the stop late. This driver may have been asked already, when he went to work there.
  if (news === 'stopped') return void (isDue(seat.askedAt, LATEST_WORD) && askWhoDrives())
  // The carrier says so until it hears of his stop. This driver has gone to work since, and is asked. Once the truck moves, `watchSeat` looks again.
  if (duty.currentDuty === ON_DUTY && !isTruckMoving()) return
  withdrawSeatQuestion()
  // Of the co-driver's next stop, this driver hasn't been asked yet.
  seat.askedAt = 0
  if (colleagueDrivesSince() >= wheelIsHisUntil()) void become({ seat: 'beside', by: BY_CARRIER })
  else void askWhoDrove(dutySince() ?? 0)
}

/** Both drivers have said that they drive, and both logs have the drive that began `since`. Each is asked once the truck stands. */
async function askWhoDrove(since: number): Promise<void> {
  // A co-driver who hasn't said so leaves the wheel within a minute or two. The carrier may also go on telling an earlier drive of hers.
  const isNews = isDue(since, 3 * MINUTE) && colleagueDrivesSince() > since - 2 * LATEST_WORD
  if (duty.currentDuty !== DRIVING || !isNews || seat.doubted === since) return
  seat.doubted = since
  seat.doubt = ask(text('Your co-driver’s log has the drive of {0}, too. Did you drive?', timeOfDay(since)))
  const { button } = await seat.doubt.answer
  if (button !== 2) return
  if (dutySince() === since) await become({ seat: 'beside' })
  const plan = (rows: ElogRow[]) => planTo(rows, asWork(rows, since))
  await changeDay(dayDelta(since, 0), plan, { lastDay: todayMidnight(), mayCutDriving: 'co-driver drove' })
  await saveEldEdits('Driving taken back: the co-driver drove', { type: AUDIT_NOTE })
}

/** The driving from then on, up to the next duty, was work. */
function asWork(rows: ElogRow[], since: number): ElogRow[] {
  const next = rows.find((row) => tellsTime(row) && row.starttime > since && row.status !== DRIVING)
  const isTaken = ({ status, starttime }: ElogRow) =>
    status === DRIVING && since <= starttime && starttime < (next?.starttime ?? Infinity)
  return rows.map((row) => (isTaken(row) ? said({ ...row, status: ON_DUTY }, row.starttime) : row))
}

/**
 * News of a co-driver who drives takes the wheel from the driver only if it is later than this. If he has said that the next drive is his, the
 * news of its first minutes doesn't count: the co-driver sits beside him, has forgotten to leave On Duty, and her phone takes it for hers.
 */
function wheelIsHisUntil(): number {
  const { seatSaidBy, wheelSaidAt } = routeData
  if (seatSaidBy !== BY_HIMSELF || duty.currentDuty <= SLEEPER) return wheelSaidAt
  return duty.currentDuty === DRIVING
    ? Math.max(wheelSaidAt, (dutySince() ?? 0) + 3 * MINUTE)
    : Number.POSITIVE_INFINITY
}

/** Where the carrier doesn't tell when the co-driver stops, the truck's own stop tells it. At a light it stands for less. */
const STOPS_FOR = 2 * MINUTE

function watchStop(): void {
  if (isRolling()) seat.movedAt = Date.now()
  else if (seat.mustAsk) void askWhoDrives()
  else if (seat.movedAt && isDue(seat.movedAt, STOPS_FOR)) {
    if (seat.askedAt < seat.movedAt && !isColleagueFollowed()) void askWhoDrives()
    seat.movedAt = 0
  }
}

/** Call it every 30 seconds. */
export function watchSeat(): void {
  const isMoving = isTruckMoving()
  const ridesInBerth = duty.currentDuty === SLEEPER && (isMoving || isPhoneRiding())
  if (ridesInBerth) noteSettings({ HAS_RIDDEN_IN_BERTH: 1 })
  if (duty.currentDuty === DRIVING) noteSettings({ HAS_RIDDEN_IN_BERTH: 0 })
  if (routeData.coDriverNotDriving && routeData.seatSaidBy !== BY_CABLE) noteSettings({ HAS_CO_DRIVER: 1 })
  watchStop()
  // This driver's word for the wheel may have outweighed the carrier's news, and is over by now.
  if (isMoving && !routeData.coDriverNotDriving && isColleagueDriving()) followColleague('drives')

  // A phone that wakes on the road counts from then on: it may be the first that the carrier hears of this drive.
  seat.movesSince = isMoving && (seat.question || seat.mustAsk) ? seat.movesSince || Date.now() : 0
  // Minutes after the truck has set off, the carrier still says that the co-driver doesn't drive. So this driver does.
  if (!seat.movesSince || !isDue(seat.movesSince, 5 * MINUTE) || !hasColleagueStopped()) return
  withdrawSeatQuestion()
  void become({ seat: 'wheel', by: BY_CARRIER })
}

/** Of a tablet that is paired with the truck by cable. */
export const followCable = (cable: 'talks' | 'silent') =>
  void become({ seat: cable === 'talks' ? 'wheel' : 'beside', by: BY_CABLE })

/** After a night Off Duty. Beside a co-driver who drives on, he would have slept in the berth, as Sleeper. */
const comesFromHome = () =>
  configNumber('CURRENT_DUTY') === OFF_DUTY && Date.now() - (dutySince() ?? 0) >= SHORTEST_NIGHT

export function endRoleAfterNight(): void {
  const isKept = configNumber('REMEMBER_CO_DRIVER_SETTING') === 1
  if (routeData.coDriverNotDriving && !isKept && comesFromHome())
    void become({ seat: 'wheel', by: BY_NOBODY })
}
