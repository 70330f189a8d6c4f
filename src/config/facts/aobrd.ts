import { routeData } from '../../records/route/routeData.ts'
import { isConfigTrue } from '../settings.ts'

/** Whether any day on the phone may have been kept with an AOBRD, the older kind of recorder. */
export const hasBeenAOBRD = (): boolean =>
  isConfigTrue('ALLOW_DRIVE_UPDATE') ||
  Object.values(routeData.manifest).some(({ AllowDriveUpdate }) => AllowDriveUpdate === 1)
