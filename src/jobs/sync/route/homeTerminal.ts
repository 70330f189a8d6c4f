import { isShortHaulBuild } from '../../../core/build.ts'
import { lte } from '../../../records/carrier/lte.ts'
import { referenceLists } from '../../../records/carrier/referenceLists.ts'
import { createAJobFromLocation, uploadNewJob } from '../../made/locations.ts'

const NAME = 'Home Terminal'

/** A short-haul driver reports from there. Where it can't be made now, the next job list tries again. */
export async function createHomeTerminal(): Promise<void> {
  const { terminalAddress: street, terminalCity: city, terminalState: state, terminalZip: zip } = lte
  const { activejobs } = referenceLists
  // An empty list hasn't come yet.
  if (!isShortHaulBuild() || !street.trim() || activejobs.length === 0) return
  if (activejobs.some(({ JobName }) => JobName.trim() === NAME)) return

  const location = { name: NAME, commodityType: '19', address: { street, city, state, zip } }
  const made = await createAJobFromLocation(location, { quiet: true })
  if (typeof made === 'object') void uploadNewJob()
}
