import type { Folder } from '../core/folder.ts'

export default {
  pages: { signature: () => import('./signature/SignaturePage.vue') },
} satisfies Folder
