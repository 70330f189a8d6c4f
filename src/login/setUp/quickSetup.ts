// The quick set-up's fields, beside the driver's profile (`lte`). Loaded when the set-up opens, stored when it ends.
// A switch that is one setting has no field here: its page reads and writes the setting.
import { record } from '../../core/record.ts'
import type { SetUpStep } from './setUpStep.ts'

export const quickSetup = record(() => ({
  /** The driver is led through all steps. False: he has chosen one from the list. */
  isGuided: false,
  /** The steps that this driver is offered, in their order. */
  steps: [] as readonly SetUpStep[],
  /** A family of engine devices, by the numbers of `ENABLE_ENGINE_CONNECTION`. */
  selectedPlugin: 0,
  firstName: '',
  lastName: '',
  driverLicense: '',
  driverLicenseState: '',
  /** The carrier's address when the set-up opened, to see whether it has changed. */
  currentCompanyAddress: '',
  currentCompanyCity: '',
  currentCompanyState: '',
  currentCompanyZip: '',
  /** The driver got a Canadian cycle by choosing his first US one. He may change it without a reset of his hours. */
  forcedOn: false,
  /** The code that ends the officer's view. */
  unlockCode: '',
}))
