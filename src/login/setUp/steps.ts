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

/** In the order in which a new driver is led through them. */
export const STEPS: SetUpStep[] = [
  languageStep,
  ...detailsSteps,
  ...deviceSteps,
  ...rulesSteps,
  ...movesSteps,
  ...optionSteps,
  passwordStep,
]

/** A new driver isn't led to the rules if the carrier sets them. Some editions still show them in the list. */
const isLedTo = ({ page }: SetUpStep) => page !== 'qs_regulation' || !isConfigTrue('RULES_COMPANY_SET')

/** The licence's step is offered while the licence is missing, also if the office keeps the other details: the page of missing information leads here. */
function lacksLicence({ page }: SetUpStep): boolean {
  const { number, state } = licenceParts(lte.driverLicense)
  return page === 'qs_dotnumber' && !(number && state)
}

export const offeredSteps = (isGuided: boolean): SetUpStep[] =>
  STEPS.filter((step) => {
    const isOffered = step.isOffered?.() ?? true
    return isGuided ? isOffered && isLedTo(step) : isOffered || lacksLicence(step)
  })
