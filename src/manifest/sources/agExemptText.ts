import { agExemptRanges } from '../../hos/violations.ts'
import { agExemption } from '../../records/log/agExemption.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { AG_SOURCE, jobList } from '../../records/route/jobList.ts'

/** How the driver stands to the agriculture exemption, in words. Whoever is exempt by it needs no notice of a break. */
export function generateAgExemptStr(): string {
  const { agExempt, agDist, manualExemption } = agExemption
  const hasSources = isAgLocations()
  agExemption.currExempt = manualExemption || (agExempt && hasSources)
  if (!agExemption.currExempt && !hasSources) return 'No Agriculture Exemption - No Sources'
  const distance = agDist === undefined ? '' : ` - ${agDist} Air Miles`
  return `${agExemption.currExempt ? '' : 'No '}Agriculture Exemption${distance}`
}

/** Whether the shown log day has sources. */
export const isAgLocations = () =>
  jobList.joblistAll.some(
    ({ JobLocationBased, routeDay }) =>
      JobLocationBased === AG_SOURCE && routeDay === eLogData.currentLogDate,
  )

/** Whether the day that was judged last has exempt stretches: from the track, or for the whole day by the driver's word. */
export const isAgLocationsForce = (by: 'track' | 'driver' = 'track') =>
  agExemptRanges.ranges.some(({ forceAllDay }) => (forceAllDay === 2) === (by === 'driver'))

/** How many there are of either. */
export const isAgLocationsx = () => agExemptRanges.ranges.length

/** The driver has sources, and is out of their reach. */
export const sourcesNoEx = () => !agExemption.agExempt && (isAgLocationsForce() || isAgLocations())
