// Which driver of a team sits at the wheel.
import { configNumber, noteSettings } from '../../config/settings.ts'
import { isTruckMoving } from '../../engine/motion/speeds.ts'
import { colleagueSeenAt } from '../../location/coDriver.ts'
import { motion } from '../../records/engine/motion.ts'
import { OFF_DUTY } from '../../records/log/elogRow.ts'
import { SHORTEST_NIGHT } from '../../records/log/hisWord.ts'
import { routeData } from '../../records/route/routeData.ts'
import { become } from '../dutyChange.ts'

/** What the carrier says of the truck's other driver. */
export function followColleague(news: 'drives' | 'stopped' | 'had stopped' | 'unknown'): void {
  // A truck that moves has a driver: once the other one has stopped, it is he. So it is if he has gone to work since.
  const isAlone = news !== 'drives' && (news !== 'stopped' || isTruckMoving(motion.gpsMotionThreshHold))
  if (news === 'drives') void become({ colleague: 'drives' }, { seenAt: colleagueSeenAt() })
  else if (isAlone) void become({ colleague: 'gone' })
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
