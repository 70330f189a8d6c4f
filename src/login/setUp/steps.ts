import { licenceParts } from '../../config/lookups/licence.ts'
import { isConfigTrue } from '../../config/settings.ts'
import { lte } from '../../records/carrier/lte.ts'
import { languageStep, passwordStep } from './account/accountSteps.ts'
import { detailsSteps } from './details/detailsSteps.ts'
import { deviceSteps } from './device/deviceSteps.ts'
import { movesSteps } from './moves/movesSteps.ts'
import { optionSteps } from './options/optionSteps.ts'
import { rulesSteps } from './rules/rulesSteps.ts'
import type { SetUpStep } from './setUpStep.ts'

/** In the order of the guided walk. */
export const STEPS: SetUpStep[] = [
  languageStep,
  ...detailsSteps,
  ...deviceSteps,
  ...rulesSteps,
  ...movesSteps,
  ...optionSteps,
  passwordStep,
]

/** Where the carrier has set the rules nobody is led to them; some editions still list them. */
const isLedTo = ({ page }: SetUpStep) => page !== 'qs_regulation' || !isConfigTrue('RULES_COMPANY_SET')

/** Whoever keeps the driver's details otherwise: the list of missing data sends him here to enter his licence. */
function lacksLicence({ page }: SetUpStep): boolean {
  const { number, state } = licenceParts(lte.driverLicense)
  return page === 'qs_dotnumber' && !(number && state)
}

export const offeredSteps = (isGuided: boolean): SetUpStep[] =>
  STEPS.filter((step) => {
    const isOffered = step.isOffered?.() ?? true
    return isGuided ? isOffered && isLedTo(step) : isOffered || lacksLicence(step)
  })
