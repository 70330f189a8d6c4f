import { build } from '../../core/build.ts'
import { isConfigTrue } from '../settings.ts'

/** The kind of recorder that the screens name. Only an ELD keeps the driver from editing his driving time. */
export function appType(): 'ELD' | 'AOBRD' | 'HOS' {
  if (!isConfigTrue('ALLOW_DRIVE_UPDATE')) return 'ELD'
  return build.drav ? 'HOS' : 'AOBRD'
}
