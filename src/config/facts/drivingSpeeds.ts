// From what speed on the truck drives.
import { build } from '../../core/build.ts'
import { configNumber, isConfigTrue } from '../settings.ts'

const SLOWEST_MOTION_MPH = 5

/** The truck drives if its engine tells more mph than this. For an AOBRD, the carrier may set a higher limit: a crawl doesn't count then. */
export const movingEngineMph = (): number =>
  build.vexaeld && isConfigTrue('ALLOW_DRIVE_UPDATE')
    ? configNumber('VEXA_AOBRD_DRIVE_SPEED')
    : SLOWEST_MOTION_MPH

/** While the engine tells no speed, the truck counts as moving if the phone is faster than this. */
export const MOVING_PHONE_MPH = 15
