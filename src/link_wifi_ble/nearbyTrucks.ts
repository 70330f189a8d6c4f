import { notBuilt } from '../core/notBuilt.ts'

/** Looks for engine devices around, unless it did so just now. */
export async function findTrucksNearbyTimer(_seconds: number): Promise<void> {
  notBuilt('findTrucksNearbyTimer')
}
