import type { Folder } from '../core/folder.ts'
import { keepPromptsWhile } from '../core/screen/prompts/prompt.ts'
import { isWithOfficer } from '../records/log/roadside.ts'

export default {
  pages: { elogrecap: () => import('./view/RecapPage.vue') },
  listen() {
    keepPromptsWhile(isWithOfficer, { but: 'forAnyone' })
  },
} satisfies Folder
