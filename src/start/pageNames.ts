import type { PageLoader } from '../core/screen/pageStack.ts'

/** Every page of the app, by the name that `pushPage` opens it with. */
export const PAGES = {
  home: () => import('../home/HomePage.vue'),
} satisfies Record<string, PageLoader>
