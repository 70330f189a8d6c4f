import { notBuilt } from '../../core/notBuilt.ts'

/** The panel in which the driver defers off-duty hours. */
export async function showDeferHours(): Promise<void> {
  notBuilt('flipDeferHoursEdit')
}

/** Removes the shown day's deferral. */
export async function removeDeferOffDuty(): Promise<void> {
  notBuilt('removeDeferOffDuty')
}
