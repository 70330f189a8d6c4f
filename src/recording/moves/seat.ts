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
import { beginText } from '../../core/time/dateTexts.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { removeLogSignOff } from '../../elog/certification.ts'
import { changeDay, NO_CHANGE } from '../../elog/changeDay.ts'
import { AUDIT_NOTE, eldEdit } from '../../elog/events/eldEvents.ts'
import { said } from '../../elog/rows/claim.ts'
import { overlap, tellsTime } from '../../elog/rows/dayRows.ts'
import { isPhoneRiding, isTruckMoving } from '../../engine/motion/speeds.ts'
import { text } from '../../i18n/text.ts'
import {
  colleagueDrivesSince,
  followTruck,
  hasColleagueStopped,
  isColleagueDriving,
  isColleagueFollowed,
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
  /** Since the truck moved last, he has said who drives. */
  isAnswered: false,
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

/** 0 if the question was withdrawn. */
async function answerTo(msg: string): Promise<number> {
  seat.question = raisePrompt({ title: 'DRIVER SELECTION', msg, buttons: ['Yes', 'No'] })
  const { button } = await seat.question.answer
  if (button > 0) seat.question = undefined
  return button
}

/** Call it when the driver goes to work. */
export async function askWhoDrives(): Promise<void> {
  const hasCoDriver = routeData.coDriverNotDriving || isColleagueDriving() || mayHaveLeftWheel()
  if (!hasCoDriver || routeData.seatSaidBy === BY_CABLE || duty.currentDuty !== ON_DUTY) return
  withdrawSeatQuestion()
  const button = await answerTo('Do you want to become the driver?')
  if (button === 0) return
  seat.isAnswered = true
  // He has the wheel until he rides in the berth again. A driver alone, who has only forgotten to leave Sleeper, isn't asked each time.
  if (button === 1) noteSettings({ HAS_RIDDEN_IN_BERTH: 0 })
  void become({ seat: button === 1 ? 'wheel' : 'beside' })
}

export function withdrawSeatQuestion(): void {
  seat.question?.withdraw()
  seat.question = undefined
}

export function followColleague(news: 'drives' | 'stopped'): void {
  if (news === 'stopped') {
    // The co-driver has left the wheel to him on the way: her log lacks this drive.
    if (isTruckMoving()) noteSettings({ DRIVE_IN_BOTH_LOGS: 0 })
    // The carrier tells the stop late. This driver may have been asked already, when he went to work there.
    return void (seat.isAnswered || askWhoDrives())
  }
  // The carrier says so until it hears of his stop. This driver has gone to work since, and is asked. Once the truck moves, `watchSeat` looks again.
  // Or he has said that the next drive is his.
  const isHisWord = routeData.seatSaidBy === BY_HIMSELF && !routeData.coDriverNotDriving
  if (duty.currentDuty === ON_DUTY && (!isTruckMoving() || isHisWord)) return
  withdrawSeatQuestion()
  const since = isHisWord ? (dutySince() ?? 0) : 0
  const later = colleagueDrivesSince() - Math.max(routeData.wheelSaidAt, since)
  if (later >= (isHisWord ? SAME_DRIVE : 0)) void become({ seat: 'beside', by: BY_CARRIER })
  // If the co-driver has begun earlier, the carrier tells her last drive: her phone sleeps since.
  else if (since && later > -SAME_DRIVE) noteSettings({ DRIVE_IN_BOTH_LOGS: since })
}

/** If the co-driver's drive begins so shortly before or after this driver's, hers is the same: both phones ride in the truck. */
const SAME_DRIVE = 3 * MINUTE

/** Each of two drivers who have both said that they drive is asked once the truck stands: until then, both logs have that drive. */
async function askWhoDrove(): Promise<void> {
  const since = configNumber('DRIVE_IN_BOTH_LOGS')
  if (!since || seat.question) return
  const begin = beginText(since, Date.now())
  const button = await answerTo(text('Your co-driver’s log has the drive of {0}, too. Did you drive?', begin))
  if (button === 0) return
  if (dutySince() === since) await become({ seat: button === 1 ? 'wheel' : 'beside' })
  if (button === 2) await takeBack(since)
  noteSettings({ DRIVE_IN_BOTH_LOGS: 0 })
}

/** The driving from then on, up to the next duty, was work. The driver may have signed it before he was asked. */
async function takeBack(since: number): Promise<void> {
  const day = dayDelta(since, 0)
  const plan = (rows: ElogRow[]) => {
    const next = rows.find((row) => tellsTime(row) && row.starttime > since && row.status !== DRIVING)
    const driven = { starttime: since - 1, endtime: next?.starttime ?? Infinity }
    const taken = rows.filter((row) => row.status === DRIVING && overlap(row, driven))
    return { ...NO_CHANGE, updates: taken.map((row) => said({ ...row, status: ON_DUTY }, row.starttime)) }
  }
  const alongside = [eldEdit('Driving taken back: the co-driver drove', { type: AUDIT_NOTE })]
  await removeLogSignOff(day)
  await changeDay(day, plan, { lastDay: todayMidnight(), mayCutDriving: 'co-driver drove', alongside })
}

/** Where the carrier doesn't tell when the co-driver stops, the truck's own stop tells it. At a light it stands for less. */
const STOPS_FOR = 2 * MINUTE

function watchStop(): void {
  const rolls = isRolling()
  followTruck(rolls)
  if (rolls) Object.assign(seat, { movedAt: Date.now(), isAnswered: false })
  else if (seat.movedAt && isDue(seat.movedAt, STOPS_FOR)) {
    if (!seat.isAnswered && !isColleagueFollowed()) void askWhoDrives()
    seat.movedAt = 0
  }
}

/** Call it every 30 seconds. */
export function watchSeat(): void {
  const isMoving = isTruckMoving()
  if (duty.currentDuty === SLEEPER && (isMoving || isPhoneRiding())) noteSettings({ HAS_RIDDEN_IN_BERTH: 1 })
  if (duty.currentDuty === DRIVING) noteSettings({ HAS_RIDDEN_IN_BERTH: 0 })
  if (routeData.coDriverNotDriving && routeData.seatSaidBy !== BY_CABLE) noteSettings({ HAS_CO_DRIVER: 1 })
  watchStop()
  // This driver's word for the wheel may have outweighed the carrier's news, and is over by now.
  if (isMoving && !routeData.coDriverNotDriving && isColleagueDriving()) followColleague('drives')
  void askWhoDrove()

  // A phone that wakes on the road counts from then on: it may be the first that the carrier hears of this drive.
  seat.movesSince = isMoving && seat.question ? seat.movesSince || Date.now() : 0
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
