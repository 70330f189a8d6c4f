import { notBuilt } from '../../core/notBuilt.ts'
import type { InspectionForm } from './form.ts'

/**
 * Stores the inspection: in the log, in the day's summary and for the carrier. False when the driver has to complete it
 * first, or the phone couldn't store it; he has been told then, and his page stays as it is. True: the page closes.
 */
export async function saveInspection(_form: InspectionForm): Promise<boolean> {
  notBuilt('saveInspection')
  return false
}
