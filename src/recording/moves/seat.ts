// Which of two drivers in a truck drives it.
import { dutySince } from '../../config/facts/dutySince.ts'
import { configNumber, noteSettings } from '../../config/settings.ts'
import { record } from '../../core/record.ts'
import { type RaisedPrompt, raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { MINUTE } from '../../core/text/units.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { isPhoneRiding, isTruckMoving } from '../../engine/motion/speeds.ts'
import { colleagueSeenAt, LATEST_WORD } from '../../location/coDriver.ts'
import { duty } from '../../records/log/duty.ts'
import { DRIVING, OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { SHORTEST_NIGHT } from '../../records/log/hisWord.ts'
import { routeData } from '../../records/route/routeData.ts'
import { become } from '../dutyChange.ts'

export function followColleague(news: 'drives' | 'stopped'): void {
  seat.isColleagueHeard = true
  // The carrier tells the stop late. This driver may have been asked already, when he went to work there.
  if (news === 'stopped') return void (isDue(seat.askedAt, LATEST_WORD) && askWhoDrives())
  withdrawSeatQuestion()
  // Of the co-driver's next stop, this driver hasn't been asked yet.
  seat.askedAt = 0
  void become({ seat: 'beside' }, { seenAt: colleagueSeenAt() })
}

const seat = record(() => ({
  question: undefined as RaisedPrompt | undefined,
  askedAt: 0,
  /** Since when the truck has moved without a halt while the question is open. */
  movesSince: 0,
  /** The carrier hears when the co-driver drives. Of one who keeps his log elsewhere it never does. */
  isColleagueHeard: false,
}))

const hasRidden = () => configNumber('HAS_RIDDEN_IN_BERTH') === 1

/** Call it every 30 seconds. Without a network, only this tells that there is a co-driver. */
export function noteRide(): void {
  const rides = duty.currentDuty === SLEEPER && (isTruckMoving() || isPhoneRiding())
  if (rides && !hasRidden()) noteSettings({ HAS_RIDDEN_IN_BERTH: 1 })
  // Whoever drives himself has taken the wheel.
  if (duty.currentDuty === DRIVING && hasRidden()) noteSettings({ HAS_RIDDEN_IN_BERTH: 0 })
  takeUnansweredWheel()
}

/** In ms. If the co-driver had driven on, the carrier would say so by now. */
const CARRIER_KNOWS_AFTER = 5 * MINUTE

/** Whoever drives can't answer. The carrier still says that the co-driver doesn't drive, so this driver does. */
function takeUnansweredWheel(): void {
  if (!seat.question || !seat.isColleagueHeard || !routeData.coDriverNotDriving || !isTruckMoving()) {
    seat.movesSince = 0
    return
  }
  seat.movesSince ||= Date.now()
  const isNewsFresh = !isDue(colleagueSeenAt(), 2 * MINUTE)
  if (!isNewsFresh || !isDue(seat.movesSince, CARRIER_KNOWS_AFTER)) return
  withdrawSeatQuestion()
  void become({ seat: 'wheel' })
}

/**
 * Of a driver who is at work beside a co-driver. That one may have stopped only for fuel, and drive on: nobody but the two knows who drives
 * next. Without an answer, this driver keeps his seat until the carrier's word tells otherwise.
 */
export async function askWhoDrives(): Promise<void> {
  const isBeside = routeData.coDriverNotDriving
  const isByCable = configNumber('LEFT_BY_CABLE') === 1
  if (!(isBeside || hasRidden()) || isByCable || duty.currentDuty !== ON_DUTY) return
  withdrawSeatQuestion()
  noteSettings({ HAS_RIDDEN_IN_BERTH: 0 })
  seat.askedAt = Date.now()
  seat.question = raisePrompt({
    title: 'DRIVER SELECTION',
    msg: isBeside ? 'Do you want to become the driver?' : 'Do you want to become a non-driver or co-driver?',
    buttons: ['Yes', 'No'],
    // A driver alone may have forgotten to leave Sleeper when he set off. A quick tap must not take the wheel from him.
    main: isBeside ? 0 : 1,
  })
  const { button } = await seat.question.answer
  if (button !== 0) seat.question = undefined
  if (button === 1) void become({ seat: isBeside ? 'wheel' : 'beside' })
}

export function withdrawSeatQuestion(): void {
  seat.question?.withdraw()
  seat.question = undefined
}

/**
 * Of a tablet that is paired with the truck by cable. If the cable falls silent, its driver has left the wheel; if it talks again, he is
 * back. But a cable that talks doesn't make a driver of somebody who said himself that he isn't.
 */
export function followCable(cable: 'talks' | 'silent'): void {
  const wasBeside = routeData.coDriverNotDriving
  if (cable === 'talks' && configNumber('LEFT_BY_CABLE') === 0) return
  void become({ cable })
  if (cable === 'talks' || routeData.coDriverNotDriving !== wasBeside)
    noteSettings({ LEFT_BY_CABLE: cable === 'silent' ? 1 : 0 })
}

/** After a night Off Duty. Beside a co-driver who drives on, he would have slept in the berth, as Sleeper. */
const comesFromHome = () =>
  configNumber('CURRENT_DUTY') === OFF_DUTY && Date.now() - (dutySince() ?? 0) >= SHORTEST_NIGHT

export function endRoleAfterNight(): void {
  const isKept = configNumber('REMEMBER_CO_DRIVER_SETTING') === 1
  if (routeData.coDriverNotDriving && !isKept && comesFromHome()) void become({ seat: 'wheel' })
}
