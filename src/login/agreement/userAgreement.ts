import { rulesOfProfile } from '../../config/facts/ruleChoices.ts'
import {
  configNumber,
  getConfigID,
  type Settings,
  setConfigSettingsStr,
  storeSettings,
} from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { popPage, pushPage, topPage } from '../../core/screen/pages/pageStack.ts'
import { modalHideTry } from '../../core/screen/prompts/busy.ts'
import { appState } from '../../records/app/appState.ts'
import { gateOpened, openGate } from '../../records/app/gates.ts'
import { wizards } from '../../records/app/wizards.ts'
import { type Lte, lte } from '../../records/carrier/lte.ts'
import { loadMobileSettings } from '../../server/mobileSettings.ts'
import { closeApp } from '../nextRun/closeApp.ts'

/** `agreedAt`: 0 before the driver has agreed. Stored for times without a network: log days before it need no certification. */
export async function noteAgreement(agreedAt: number): Promise<void> {
  appState.agreedToTerms = agreedAt
  await setConfigSettingsStr('AGREED_TO_TERMS', agreedAt)
}

/** Resolves when the driver has agreed. He is asked only if the carrier has said that he hasn't. */
export async function settleAgreement(): Promise<void> {
  if (getConfigID('AGREED_TO_TERMS') !== 0) return openGate('deferredAgreement')
  await pushPage('useragreement')
  modalHideTry()
  await gateOpened('deferredAgreement')
}

/** The driver accepts the agreement, and his first set-up begins. */
export async function agreeToTerms(): Promise<void> {
  // The second tap of a double tap comes while the page is closing.
  if (topPage() !== 'useragreement') return
  void noteAgreement(Date.now())
  wizards.firstSetup = true
  openGate('deferredAgreement')
  await popPage()
  await loadMobileSettings({ force: true })
  await storeSettings(firstRules())
  // The profile goes to the server with the next settings request.
  Object.assign(lte, rulesOfProfile(), optionsOfProfile(), { changes: 1 })
  await pushPage('quicksetup', { firstSetup: true })
}

export const quitApp = closeApp

function firstRules(): Settings {
  const { ogm, shortHaulDriver, construction, waste, passenger } = build
  return {
    RESTART_CYCLE: 2,
    US_RESTART_CYCLE_SELECTION: 2,
    ...(ogm ? { SHORT_HAUL_EXCEPTION: 1 } : {}),
    ...(shortHaulDriver || construction || waste ? { SHORT_HAUL_100_EXCEPTION: 1 } : {}),
    ...(passenger ? { PASSENGER_CARRYING: 1 } : {}),
  }
}

const optionsOfProfile = (): Partial<Lte> => ({
  hideM: configNumber('HIDE_M'),
  requireUnassignedDriveCheckOnCertify: configNumber('REQUIRE_UNASSIGNED_DRIVE_CHECK_ON_CERTIFY'),
  numDaysPastUnidentifiedUpdate: configNumber('NUM_DAYS_PAST_UNIDENTIFIED_UPDATE'),
  updateUnidentifiedForDayNoDriving: configNumber('UPDATE_UNIDENTIFIED_FOR_DAY_NO_DRIVING'),
  updateUnidentifiedForCertified: configNumber('UPDATE_UNIDENTIFIED_FOR_CERTIFIED'),
})
