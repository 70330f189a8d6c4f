import { build } from '../../core/build.ts'
import { isConfigTrue } from '../settings.ts'

/** What kind of recorder the driver reads that he uses: one whose driving he may edit is no ELD. */
export function appType(): 'ELD' | 'AOBRD' | 'HOS' {
  if (!isConfigTrue('ALLOW_DRIVE_UPDATE')) return 'ELD'
  return build.drav ? 'HOS' : 'AOBRD'
}
