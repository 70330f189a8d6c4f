import { todayMidnight } from '../../core/time/clock.ts'
import { agExemption } from '../../records/log/agExemption.ts'
import { sourcesOf } from '../../records/route/jobList.ts'

/** Tells in words whether the agriculture exemption holds now. Also sets `currExempt`: an exempt driver owes no break. */
export function exemptionText(): string {
  const { agExempt, agDist, manualExemption } = agExemption
  const hasSources = sourcesOf(todayMidnight()).length > 0
  agExemption.currExempt = manualExemption || (agExempt && hasSources)
  if (!agExemption.currExempt && !hasSources) return 'No Agriculture Exemption - No Sources'
  const distance = agDist === undefined ? '' : ` - ${agDist} Air Miles`
  return `${agExemption.currExempt ? '' : 'No '}Agriculture Exemption${distance}`
}
