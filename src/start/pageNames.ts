import type { PageLoader } from '../core/screen/pageStack.ts'

/** Every page of the app, by the name that `pushPage` opens it with. */
export const PAGES = {
  home: () => import('../home/HomePage.vue'),
  acknowledgments: () => import('../home/AcknowledgmentsPage.vue'),
  login: () => import('../login/LoginPage.vue'),
  hometimezone: () => import('../login/HomeTimeZonePage.vue'),
  useragreement: () => import('../login/UserAgreementPage.vue'),
} satisfies Record<string, PageLoader>
