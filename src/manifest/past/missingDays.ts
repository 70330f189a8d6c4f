import { notBuilt } from '../../core/notBuilt.ts'

/** Gives each summarised day that lacks one its manifest. */
export function updateManifestFromSummary(): void {
  notBuilt('updateManifestFromSummary')
}

/** Gives each route day without a stop its reporting location. Resolves after a minute at the latest. */
export async function createMissingReportingLocations(): Promise<void> {
  notBuilt('createMissingReportingLocations')
}
