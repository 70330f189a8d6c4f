import { recallGpsOdometer } from '../location/track/gpsOdometer.ts'
import { eldSummaryObj } from '../records/log/eldSummaryObj.ts'
import { layWordsOver } from './declared.ts'
import { vehicle } from './followVehicle.ts'
import { notePresent } from './present.ts'
import { readWords, spokenDays } from './words.ts'

/** A snapshot of the last run has come back. What the driver has said may be newer, so it is laid over the days of the snapshot. */
export async function takeUpWords(isFirst: boolean): Promise<void> {
  if (isFirst) {
    await recallGpsOdometer()
    notePresent()
    vehicle.isKnown = eldSummaryObj.days.length > 0
  }
  await readWords()
  layWordsOver(spokenDays())
}
