import type { Folder } from '../core/folder.ts'

export default {
  pages: { elogrecap: () => import('./view/RecapPage.vue') },
} satisfies Folder
