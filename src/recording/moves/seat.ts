// Which of two drivers in a truck drives it. Only they know, and a stop of the co-driver may be the end of his shift, or for fuel. So this
// phone's driver is asked at work, once the co-driver has driven: at each stop anew, as his word is of one drive. Until he answers, he keeps
// his seat: but if he drives, he can't answer, and the carrier's word tells it. Who has never had a co-driver is asked nothing.
import { dutySince } from '../../config/facts/dutySince.ts'
import { configNumber, noteSettings } from '../../config/settings.ts'
import { record } from '../../core/record.ts'
import { type RaisedPrompt, raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { MINUTE } from '../../core/text/units.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { isPhoneRiding, isTruckMoving } from '../../engine/motion/speeds.ts'
import {
  colleagueDrivesSince,
  hasColleagueStopped,
  isColleagueDriving,
  isColleagueFollowed,
  LATEST_WORD,
} from '../../location/coDriver.ts'
import { phoneMotion } from '../../location/motionSpeed.ts'
import { duty } from '../../records/log/duty.ts'
import { DRIVING, OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { SHORTEST_NIGHT } from '../../records/log/hisWord.ts'
import {
  BY_CABLE,
  BY_CARRIER,
  BY_HIMSELF,
  BY_NOBODY,
  isEverTeam,
  isTeamToday,
  routeData,
} from '../../records/route/routeData.ts'
import { become } from '../dutyChange.ts'

const seat = record(() => ({
  question: undefined as RaisedPrompt | undefined,
  askedAt: 0,
  /** The driver must be asked once the truck stands: he may drive it. */
  mustAsk: false,
  /** When the truck last moved, until its stop has been noticed. */
  movedAt: 0,
  /** Since when the truck has moved while the question is open: the driver may drive it, and can't answer. 0 if it stands. */
  movesSince: 0,
}))

/** The truck has moved while this driver lay in its berth. Without a network, only this tells that his co-driver drives. */
const hasRidden = () =>
  configNumber('HAS_RIDDEN_IN_BERTH') === 1 && (configNumber('HAS_CO_DRIVER') === 1 || isEverTeam())

/** The engine isn't heard beside the driver, and the phone's last speed counts for minutes. Only a phone that moves goes on telling positions. */
const isRolling = () => phoneMotion(Date.now() - MINUTE / 2) === 'moves'

/** Call it when the driver goes to work. */
export async function askWhoDrives(): Promise<void> {
  const hasCoDriver = routeData.coDriverNotDriving || isColleagueDriving() || hasRidden()
  if (!hasCoDriver || routeData.seatSaidBy === BY_CABLE || duty.currentDuty !== ON_DUTY) return
  withdrawSeatQuestion()
  seat.mustAsk = isRolling()
  if (seat.mustAsk) return
  seat.askedAt = Date.now()
  seat.question = raisePrompt({
    title: 'DRIVER SELECTION',
    msg: 'Do you want to become the driver?',
    buttons: ['Yes', 'No'],
  })
  const { button } = await seat.question.answer
  if (button === 0) return
  seat.question = undefined
  // He has the wheel until he rides in the berth again. A driver alone, who has only forgotten to leave Sleeper, isn't asked each time.
  if (button === 1) noteSettings({ HAS_RIDDEN_IN_BERTH: 0 })
  void become({ seat: button === 1 ? 'wheel' : 'beside' })
}

/**
 * Call it when the app is started again: it may have ended before the driver had answered. `hasStopped`: it ended in a drive that is over. That he
 * drives was said of that one.
 */
export function askAgainWhoDrives(hasStopped: boolean): void {
  if (routeData.seatSaidBy !== BY_HIMSELF) void askWhoDrives()
  else if (hasStopped && !routeData.coDriverNotDriving) void become({ seat: 'wheel', by: BY_NOBODY })
}

export function withdrawSeatQuestion(): void {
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
  if (colleagueDrivesSince() < wheelIsHisUntil()) return
  void become({ seat: 'beside', by: BY_CARRIER })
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

/** Nobody has listened while he rested. His co-driver may have driven, so he is asked who drives when he goes to work. */
export function noteUnheardRide(): void {
  const isBeside = duty.currentDuty <= SLEEPER && isTeamToday() && !comesFromHome()
  if (isBeside) noteSettings({ HAS_RIDDEN_IN_BERTH: 1 })
}

/** After a night Off Duty. Beside a co-driver who drives on, he would have slept in the berth, as Sleeper. */
const comesFromHome = () =>
  configNumber('CURRENT_DUTY') === OFF_DUTY && Date.now() - (dutySince() ?? 0) >= SHORTEST_NIGHT

export function endRoleAfterNight(): void {
  const isKept = configNumber('REMEMBER_CO_DRIVER_SETTING') === 1
  if (routeData.coDriverNotDriving && !isKept && comesFromHome())
    void become({ seat: 'wheel', by: BY_NOBODY })
}
