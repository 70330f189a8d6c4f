// Which driver of a team sits at the wheel.
import { configNumber, noteSettings } from '../../config/settings.ts'
import { record } from '../../core/record.ts'
import { type RaisedPrompt, raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { isTruckMoving } from '../../engine/motion/speeds.ts'
import { colleagueSeenAt } from '../../location/coDriver.ts'
import { motion } from '../../records/engine/motion.ts'
import { OFF_DUTY } from '../../records/log/elogRow.ts'
import { SHORTEST_NIGHT } from '../../records/log/hisWord.ts'
import { routeData } from '../../records/route/routeData.ts'
import { become } from '../dutyChange.ts'

/** What the carrier says of the truck's other driver. */
export function followColleague(news: 'drives' | 'stopped' | 'doubted'): void {
  if (news === 'drives') return void become({ colleague: 'drives' }, { seenAt: colleagueSeenAt() })
  if (news === 'doubted') return void askWhoDrives()
  // A truck that moves has a driver: once the other one has stopped, it is he. So it is if he has gone to work since.
  if (question.asked || isTruckMoving(motion.gpsMotionThreshHold)) void become({ colleague: 'gone' })
  withdrawSeatQuestion()
}

const question = record<{ asked?: RaisedPrompt }>(() => ({}))

/** Both may be at work beside a truck that stands: who drives it next, nobody else can tell. */
async function askWhoDrives(): Promise<void> {
  withdrawSeatQuestion()
  question.asked = raisePrompt({
    title: 'DRIVER SELECTION',
    msg: 'Do you want to become the driver?',
    buttons: ['Yes', 'No'],
  })
  const { button } = await question.asked.answer
  if (button === 0) return
  question.asked = undefined
  if (button === 1) void become({ seat: 'wheel' })
}

export function withdrawSeatQuestion(): void {
  question.asked?.withdraw()
  question.asked = undefined
}

/** A cable that talks says only that he is in the truck. */
export function followCable(cable: 'talks' | 'silent'): void {
  const wasBeside = routeData.coDriverNotDriving
  if (cable === 'talks' && configNumber('LEFT_BY_CABLE') === 0) return
  void become({ cable })
  if (cable === 'talks' || routeData.coDriverNotDriving !== wasBeside)
    noteSettings({ LEFT_BY_CABLE: cable === 'silent' ? 1 : 0 })
}

/** In a team's truck he would have slept in the berth. */
const comesFromHome = () =>
  configNumber('CURRENT_DUTY') === OFF_DUTY &&
  Date.now() - configNumber('CURRENT_DUTY_SINCE') >= SHORTEST_NIGHT

export function endRoleAfterNight(): void {
  const isKept = configNumber('REMEMBER_CO_DRIVER_SETTING') === 1
  if (routeData.coDriverNotDriving && !isKept && comesFromHome()) void become({ seat: 'wheel' })
}
