import { routeData } from '../../records/route/routeData.ts'
import { isConfigTrue } from '../settings.ts'

const declared = (allowDriveUpdate: number) =>
  Object.values(routeData.manifest).some((manifest) => manifest.AllowDriveUpdate === allowDriveUpdate)

/** Whether any day may have been kept under the older recorder rule. */
export const hasBeenAOBRD = (): boolean => isConfigTrue('ALLOW_DRIVE_UPDATE') || declared(1)

/** Whether no day is known to be kept under the ELD rule. */
export const isAllAOBRD = (): boolean => !declared(0)
