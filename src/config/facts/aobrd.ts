import { build } from '../../core/build.ts'
import { routeData } from '../../records/route/routeData.ts'
import { configNumber, isConfigTrue } from '../settings.ts'

/** Whether any day may have been kept under the older recorder rule. */
export const hasBeenAOBRD = (): boolean =>
  isConfigTrue('ALLOW_DRIVE_UPDATE') ||
  Object.values(routeData.manifest).some(({ AllowDriveUpdate }) => AllowDriveUpdate === 1)

const SLOWEST_MOTION_MPH = 5

/** Mph of its engine above which the truck moves. The older recorder leaves out a crawl. */
export const motionThreshHold = (): number =>
  build.vexaeld && isConfigTrue('ALLOW_DRIVE_UPDATE')
    ? configNumber('VEXA_AOBRD_DRIVE_SPEED')
    : SLOWEST_MOTION_MPH
