// Pages that need the driver's eyes wait until the truck stands. Pages that need his log wait until it is loaded.
import { isSerialDevice } from '../../config/facts/engineDevice.ts'
import { build } from '../../core/build.ts'
import { showMessage, showToast } from '../../core/screen/prompts/messages.ts'
import { SECOND } from '../../core/text/units.ts'
import { getBackgroundPoint } from '../../location/tracker.ts'
import { motion } from '../../records/engine/motion.ts'
import { logLoading } from '../../records/log/logLoading.ts'
import { routeData } from '../../records/route/routeData.ts'
import { linkNews } from '../deviceLine.ts'
import { isTruckMoving } from './speeds.ts'

const REASONS = {
  'truck moves': {
    applies: () => motion.BlockAppInMotion && !routeData.coDriverNotDriving && isTruckMoving(),
    tell() {
      refreshSpeed()
      const message = 'You cannot access this feature while the vehicle is in motion'
      return showMessage(message, 'VEHICLE IN MOTION', 'Ok', { goesAfter: 10 * SECOND })
    },
  },
  'log loads': {
    applies: () => logLoading.getElogActive || logLoading.downloadEldDay !== -1,
    tell: () => showToast('Give us a second while the LOGs are loading'),
  },
}

type Reason = keyof typeof REASONS
const ALL: Reason[] = ['truck moves', 'log loads']

/** The first reason for which the driver has to wait. A page that only one reason concerns names it. */
export const whyNotNow = (...only: Reason[]): Reason | undefined =>
  (only.length > 0 ? only : ALL).find((reason) => REASONS[reason].applies())

/** The same, after a tap: the driver is also told why. */
export function mustWait(...only: Reason[]): boolean {
  const reason = whyNotNow(...only)
  if (reason) void REASONS[reason].tell()
  return reason !== undefined
}

/** For today's log and the choice of a duty. Only a Canadian app bars them in a moving truck. */
export const mustWaitForLog = () => (build.canadaSpecific ? mustWait() : mustWait('log loads'))

/** The speed that barred this tap may be an old one. The next tap finds a new one. */
function refreshSpeed(): void {
  if (isSerialDevice()) linkNews.emit('speed wanted')
  void getBackgroundPoint()
}
