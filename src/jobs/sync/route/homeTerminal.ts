import { isShortHaulBuild } from '../../../core/build.ts'
import { lte } from '../../../records/carrier/lte.ts'
import { referenceLists } from '../../../records/carrier/referenceLists.ts'
import { makeLocation, uploadLocations } from '../../made/locations.ts'

const NAME = 'Home Terminal'

/** Makes the home terminal a location, for short-haul drivers to report to. If it fails, the next job list tries again. */
export async function createHomeTerminal(): Promise<void> {
  const { terminalAddress: street, terminalCity: city, terminalState: state, terminalZip: zip } = lte
  const { activejobs } = referenceLists
  // If the list of locations is empty, it hasn't come yet.
  if (!isShortHaulBuild() || !street.trim() || activejobs.length === 0) return
  if (activejobs.some(({ JobName }) => JobName.trim() === NAME)) return

  const location = { name: NAME, commodityType: '19', address: { street, city, state, zip } }
  const made = await makeLocation(location, { quiet: true })
  if (typeof made === 'object') void uploadLocations()
}
