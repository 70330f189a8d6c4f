import { eldSummaryObj } from '../records/log/eldSummaryObj.ts'
import { declare, declaredOn, papersOf } from './declared.ts'
import { vehicle } from './followVehicle.ts'
import { notePresent } from './present.ts'
import { layOver, readWords, saidIn, spokenDays, wordsOn } from './words.ts'

/** What the driver has said of past days may be newer than the snapshot with which this run begins. */
export async function takeUpWords(isFirst: boolean): Promise<void> {
  if (isFirst) {
    notePresent()
    vehicle.isKnown = eldSummaryObj.days.length > 0
  }
  await readWords()
  for (const day of spokenDays().filter((day) => day < Date.now() && declaredOn(day))) {
    const [known, words] = [papersOf(day), wordsOn(day)]
    declare(day, layOver({ ...known, ...saidIn(words) }, known, words).papers)
  }
}
