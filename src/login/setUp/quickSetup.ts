// What the driver has in hand in the quick set-up, beside his profile (`lte`). Loaded as it opens, stored as it ends.
// A switch that is a setting and nothing else is no field of it: its page reads and writes the setting.
import { record } from '../../core/record.ts'
import type { SetUpStep } from './setUpStep.ts'

export type QuickSetup = {
  /** It leads through all steps, not to a single one. */
  isGuided: boolean
  /** Those that this driver is offered, in their order. */
  steps: readonly SetUpStep[]
  /** The family of engine devices, as `ENABLE_ENGINE_CONNECTION`. */
  selectedPlugin: number
  firstName: string
  lastName: string
  /** The licence's number and the state that issued it. */
  driverLicense: string
  driverLicenseState: string
  /** The carrier's address as it was when the set-up opened. */
  currentCompanyAddress: string
  currentCompanyCity: string
  currentCompanyState: string
  currentCompanyZip: string
  /** A Canadian cycle came with the driver's first US one: he may choose another without a reset. */
  forcedOn: boolean
  /** Digits that end the officer's view. */
  qDotInspectionUnlockCode: string
}

export const quickSetup = record<QuickSetup>(() => ({
  isGuided: false,
  steps: [],
  selectedPlugin: 0,
  firstName: '',
  lastName: '',
  driverLicense: '',
  driverLicenseState: '',
  currentCompanyAddress: '',
  currentCompanyCity: '',
  currentCompanyState: '',
  currentCompanyZip: '',
  forcedOn: false,
  qDotInspectionUnlockCode: '',
}))
