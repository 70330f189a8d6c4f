import { eldSummaryObj } from '../records/log/eldSummaryObj.ts'
import { layWordsOver } from './declared.ts'
import { vehicle } from './followVehicle.ts'
import { notePresent } from './present.ts'
import { readWords, spokenDays } from './words.ts'

/** What the driver has said of past days may be newer than the snapshot with which this run begins. */
export async function takeUpWords(isFirst: boolean): Promise<void> {
  if (isFirst) {
    notePresent()
    vehicle.isKnown = eldSummaryObj.days.length > 0
  }
  await readWords()
  layWordsOver(spokenDays())
}
