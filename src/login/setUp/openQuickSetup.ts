import { rulesOfProfile } from '../../config/facts/ruleChoices.ts'
import { configNumber, configText, storeSettings } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { modalHideTry } from '../../core/screen/prompts/busy.ts'
import { lang } from '../../i18n/language.ts'
import { prepareCamera } from '../../inspection/pictures/cameraAccess.ts'
import { carrier } from '../../records/carrier/carrier.ts'
import { lte } from '../../records/carrier/lte.ts'
import { optionsOfProfile } from './options/options.ts'
import { ownDetails } from './ownDetails.ts'
import { quickSetup } from './quickSetup.ts'
import { offeredSteps } from './steps.ts'

/** Fills the set-up's fields with what is stored. `isGuided`: the driver is new, and is led through all steps. */
export function openQuickSetup(isGuided: boolean): void {
  void prepareCamera()
  if (build.passenger) void storeSettings({ PASSENGER_CARRYING: 1 })
  if (!lang().includes(configText('CURRENT_LANGUAGE'))) void storeSettings({ CURRENT_LANGUAGE: 'English' })

  Object.assign(lte, rulesOfProfile(), optionsOfProfile(), {
    // While this is 1, an answer of the server doesn't overwrite the profile that the driver is editing.
    quickSetupInProcess: 1,
    // A new driver's profile isn't marked as changed: if the app is killed, half a name must not reach the carrier.
    ...(isGuided ? { changes: 0 } : {}),
    IFTAEmail: lte.IFTAEmail || configText('USER_EMAIL'),
    dotNumber: carrier.DOTNum || lte.dotNumber,
  })
  Object.assign(quickSetup, {
    isGuided,
    steps: offeredSteps(isGuided),
    selectedPlugin: configNumber('ENABLE_ENGINE_CONNECTION'),
    ...ownDetails(),
    currentCompanyAddress: lte.companyAddress,
    currentCompanyCity: lte.companyCity,
    currentCompanyState: lte.companyState,
    currentCompanyZip: lte.companyZip,
    forcedOn: false,
    unlockCode: unlockCode(),
  })
  modalHideTry()
}

function unlockCode(): string {
  const code = configText('DOT_INSPECT_UNLOCK_CODE')
  return Number(code) === 0 ? '' : code
}
