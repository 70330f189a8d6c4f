import { streamWished } from './deviceLine.ts'
import { STREAMS } from './iosix/lineKinds.ts'

/** Asks the engine device for the data streams that it can send. */
export function getFeatureDataFromPlugin(): void {
  for (const { idx } of STREAMS) streamWished.emit({ idx, on: true })
}
