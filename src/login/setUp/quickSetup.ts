// The quick set-up's fields, beside the driver's profile (`lte`). Loaded when the set-up opens, stored when it ends.
// A switch that is one setting has no field here: its page reads and writes the setting.
import { record } from '../../core/record.ts'
import type { SetUpStep } from './setUpStep.ts'

export type QuickSetup = {
  /** The driver is led through all steps. False: he has chosen one from the list. */
  isGuided: boolean
  /** The steps that this driver is offered, in their order. */
  steps: readonly SetUpStep[]
  /** A family of engine devices, by the numbers of `ENABLE_ENGINE_CONNECTION`. */
  selectedPlugin: number
  firstName: string
  lastName: string
  /** Number of the licence. */
  driverLicense: string
  driverLicenseState: string
  /** The carrier's address when the set-up opened, to see whether it has changed. */
  currentCompanyAddress: string
  currentCompanyCity: string
  currentCompanyState: string
  currentCompanyZip: string
  /** The driver got a Canadian cycle by choosing his first US one. He may change it without a reset of his hours. */
  forcedOn: boolean
  /** The code that ends the officer's view. */
  unlockCode: string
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
  unlockCode: '',
}))
