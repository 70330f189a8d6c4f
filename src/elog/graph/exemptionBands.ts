import { isAgExempt } from '../../config/facts/ruleChoices.ts'
import { build } from '../../core/build.ts'
import type { ExemptionBand } from './bands.ts'

/** Those that the build and the driver's settings know. */
export function exemptionBands(): ExemptionBand[] {
  const { agriculture, ogm, shortHaulDriver, construction, waste } = build
  const shown: Record<ExemptionBand, unknown> = {
    agriculture: isAgExempt() || agriculture,
    waiting: ogm,
    restBreak: ogm,
    shortHaul: ogm || shortHaulDriver || construction || waste,
  }
  return (Object.keys(shown) as ExemptionBand[]).filter((kind) => shown[kind])
}
