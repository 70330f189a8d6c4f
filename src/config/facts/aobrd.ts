import { build } from '../../core/build.ts'
import { routeData } from '../../records/route/routeData.ts'
import { configNumber, isConfigTrue } from '../settings.ts'

/** Whether any day on the phone may have been kept with an AOBRD, the older kind of recorder. */
export const hasBeenAOBRD = (): boolean =>
  isConfigTrue('ALLOW_DRIVE_UPDATE') ||
  Object.values(routeData.manifest).some(({ AllowDriveUpdate }) => AllowDriveUpdate === 1)

const SLOWEST_MOTION_MPH = 5

/** The truck drives if its engine tells more mph than this. For an AOBRD, the carrier may set a higher limit: a crawl doesn't count then. */
export const movingEngineMph = (): number =>
  build.vexaeld && isConfigTrue('ALLOW_DRIVE_UPDATE')
    ? configNumber('VEXA_AOBRD_DRIVE_SPEED')
    : SLOWEST_MOTION_MPH
