import type { Folder } from '../core/folder.ts'

export default {
  pages: {
    hometimezone: () => import('./HomeTimeZonePage.vue'),
    useragreement: () => import('./UserAgreementPage.vue'),
  },
} satisfies Folder
