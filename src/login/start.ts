/*
 * `logOut` (`signOut/`) sends all that waits, and signs the driver out when nothing is left, or when what is
 * left may follow later. That waits on the phone for his next sign-in: another driver neither sends, sees,
 * counts nor deletes it. A setting that holds what the carrier must still get is one of `WAITING_SETTINGS`.
 * What the carrier may never take needs a way out: a driver who can't leave keeps the phone from the next
 * one.
 *
 * A step of the quick set-up is a `SetUpStep` of `setUp/steps.ts` and a page in a `SetUpPage`. Where the
 * driver stands is the page on top (`walk.ts`): no step opens the next one, `leave` only says whether it is
 * stored. A choice that is one setting goes through `optionSwitch`, which also keeps the profile's copy
 * right. The profile stays on the phone until the set-up closes.
 */

import { configText, isConfigTrue, setConfigSettingsStr } from '../config/settings.ts'
import { build } from '../core/build.ts'
import type { Folder } from '../core/folder.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { keyRevoked, logoutWished, partnerTextChanged, restartWished } from '../jobs/sync/wishes.ts'
import { loadMobileSettings, settingsApplied } from '../server/mobileSettings.ts'
import UserAgreementPage from './agreement/UserAgreementPage.vue'
import { restartOnWish } from './nextRun/restartOnWish.ts'
import { storeLoginCredentials } from './partner/storeLoginCredentials.ts'
import { followNewPassword, tellLostPassword } from './setUp/account/newPassword.ts'
import { singleOptionPages } from './setUp/options/singleOptionPages.ts'
import { logoutRequest } from './signOut/logoutRequest.ts'
import { leaveRevoked } from './signOut/rejectedKey.ts'
import HomeTimeZonePage from './zone/HomeTimeZonePage.vue'

export default {
  pages: {
    // No sign-in ends without these two: they must not be missing when the network goes meanwhile.
    hometimezone: async () => ({ default: HomeTimeZonePage }),
    useragreement: async () => ({ default: UserAgreementPage }),
    startmyday: () => import('./startDay/StartDayPage.vue'),
    logoutstatus: () => import('./signOut/LogoutStatusPage.vue'),
    quicksetup: () => import('./setUp/QuickSetupPage.vue'),
    qs_language: () => import('./setUp/account/LanguagePage.vue'),
    qs_newpassword: () => import('./setUp/account/PasswordPage.vue'),
    qs_special_moves: () => import('./setUp/moves/SpecialMovesPage.vue'),
    qs_truckhastrailer: () => import('./setUp/options/SpecialOptionsPage.vue'),
    ...singleOptionPages,
    qs_name: () => import('./setUp/details/AccountDetailsPage.vue'),
    qs_address: () => import('./setUp/details/AddressPage.vue'),
    qs_dotnumber: () => import('./setUp/details/LicensePage.vue'),
    qs_engine: () => import('./setUp/device/EngineStepPage.vue'),
    qs_regulation: () => import('./setUp/rules/RulesPage.vue'),
    qs_opzone: () => import('./setUp/rules/OperatingZonePage.vue'),
  },
  listen() {
    followNewPassword()
    settingsApplied.on(({ occasion }) => {
      if (occasion === 'refresh') void setConfigSettingsStr('AWAITS_OWN_SETTINGS', 0)
    })
    logoutWished.on((order) => void logoutRequest(order))
    partnerTextChanged.on((driver) => void storeLoginCredentials(driver))
    keyRevoked.on(() => void leaveRevoked())
    restartWished.on((when) => void restartOnWish(when))
  },
  startWithDriver: tellLostPassword,
  driverLoops: [
    // Until they come, his log is judged by rules that may not be his.
    [MINUTE, () => isConfigTrue('AWAITS_OWN_SETTINGS') && loadMobileSettings()],
    [5 * MINUTE, () => build.pellow && storeLoginCredentials(configText('PELLOW_DRIVER_MAP')), 30 * SECOND],
  ],
} satisfies Folder
