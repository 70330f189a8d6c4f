import { notBuilt } from '../core/notBuilt.ts'

/** Asks the engine device for the data streams that it can send. */
export function getFeatureDataFromPlugin(): void {
  notBuilt('getFeatureDataFromPlugin')
}
