/*
 * Sign-out: `logOut` (`signOut/`) sends all that waits, then signs the driver out. Some records may stay behind:
 * they wait on the phone for this driver's next sign-in, and no other driver sends, sees, counts or deletes them.
 * A setting that holds something for the carrier is listed in `WAITING_SETTINGS`. Whatever the carrier may refuse
 * for ever needs a way out, as a driver who can't sign out keeps the next one from the phone.
 *
 * Quick set-up: a step is a `SetUpStep` of `setUp/steps.ts`, and its page stands in a `SetUpPage`. The page on top
 * is the present step (`walk.ts`). No step opens the next one; `leave` only says whether the step is stored. A
 * choice that is one setting goes through `optionSwitch`, which also updates the driver's profile. The carrier gets
 * the profile when the set-up closes.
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
    // Every sign-in needs these two pages. They are loaded with the app, as the network may end during the sign-in.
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
    // Until the driver's own settings come, his hours are judged by the usual rules, which may not be his.
    [MINUTE, () => isConfigTrue('AWAITS_OWN_SETTINGS') && loadMobileSettings()],
    // Renews the time in the file that a partner's app reads.
    [5 * MINUTE, () => build.pellow && storeLoginCredentials(configText('PELLOW_DRIVER_MAP')), 30 * SECOND],
  ],
} satisfies Folder
