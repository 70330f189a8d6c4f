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
const isAgLocations = () =>
  jobList.joblistAll.some(
    ({ JobLocationBased, routeDay }) =>
      JobLocationBased === AG_SOURCE && routeDay === eLogData.currentLogDate,
  )
