import { configNumber, isConfigTrue } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import type { ExemptionBand } from './bands.ts'

/** Those that the build and the driver's settings know. */
export function exemptionBands(): ExemptionBand[] {
  const { agriculture, ogm, shortHaulDriver, construction, waste } = build
  const claimsAgriculture = isConfigTrue('SHORT_HAUL_150_AG_EXCEPTION') || agriculture === 1
  const shown: Record<ExemptionBand, unknown> = {
    agriculture: claimsAgriculture && configNumber('RULE_COUNTRY') === 0,
    waiting: ogm,
    restBreak: ogm,
    shortHaul: ogm || shortHaulDriver || construction || waste,
  }
  return (Object.keys(shown) as ExemptionBand[]).filter((kind) => shown[kind])
}
