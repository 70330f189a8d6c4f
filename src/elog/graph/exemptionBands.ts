import { isAgExempt } from '../../config/facts/ruleChoices.ts'
import { build } from '../../core/build.ts'
import type { ExemptionBand } from './bands.ts'

/** The exemptions that count for this build, and by the driver's settings. */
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
