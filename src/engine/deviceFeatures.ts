import { streamWished } from './deviceLine.ts'

/** Asks the engine device for the data streams that it can send. */
export function getFeatureDataFromPlugin(): void {
  for (const idx of [0, 1, 3, 4, 5, 6]) streamWished.emit({ idx, on: true })
}
