import { routeData } from '../../records/route/routeData.ts'
import { isConfigTrue } from '../settings.ts'

/** Whether any day may have been kept under the older recorder rule. */
export const hasBeenAOBRD = (): boolean =>
  isConfigTrue('ALLOW_DRIVE_UPDATE') ||
  Object.values(routeData.manifest).some(({ AllowDriveUpdate }) => AllowDriveUpdate === 1)
