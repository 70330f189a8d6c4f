import { isConfigTrue, setConfigSettingsStr } from '../config/settings.ts'
import type { Folder } from '../core/folder.ts'
import { notBuilt } from '../core/notBuilt.ts'
import { MINUTE } from '../core/units.ts'
import { logoutWished, restartWished } from '../jobs/sync/wishes.ts'
import { loadMobileSettings, settingsApplied } from '../server/mobileSettings.ts'
import { restartOnWish } from './restartOnWish.ts'
import { singleOptionPages } from './setUp/options/singleOptionPages.ts'

export default {
  pages: {
    hometimezone: () => import('./zone/HomeTimeZonePage.vue'),
    startmyday: () => import('./startDay/StartDayPage.vue'),
    useragreement: () => import('./agreement/UserAgreementPage.vue'),
    quicksetup: () => import('./setUp/QuickSetupPage.vue'),
    qs_language: () => import('./setUp/account/LanguagePage.vue'),
    qs_newpassword: () => import('./setUp/account/PasswordPage.vue'),
    qs_special_moves: () => import('./setUp/moves/SpecialMovesPage.vue'),
    qs_truckhastrailer: () => import('./setUp/options/SpecialOptionsPage.vue'),
    ...singleOptionPages,
    qs_name: () => import('./setUp/details/AccountDetailsPage.vue'),
    qs_address: () => import('./setUp/details/AddressPage.vue'),
    qs_dotnumber: () => import('./setUp/details/LicensePage.vue'),
    qs_regulation: () => import('./setUp/rules/RulesPage.vue'),
    qs_opzone: () => import('./setUp/rules/OperatingZonePage.vue'),
  },
  listen() {
    settingsApplied.on(({ occasion }) => {
      if (occasion === 'refresh') void setConfigSettingsStr('AWAITS_OWN_SETTINGS', 0)
    })
    logoutWished.on(() => notBuilt('logoutRequest'))
    restartWished.on((when) => void restartOnWish(when))
  },
  driverLoops: [
    // Until they come, his log is judged by rules that may not be his.
    [MINUTE, () => isConfigTrue('AWAITS_OWN_SETTINGS') && loadMobileSettings()],
  ],
} satisfies Folder
