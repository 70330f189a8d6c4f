import type { Folder } from '../core/folder.ts'
import { keepForDriverWhile } from '../core/screen/prompts/prompt.ts'
import { isWithOfficer } from '../records/log/roadside.ts'

export default {
  pages: { elogrecap: () => import('./view/RecapPage.vue') },
  listen() {
    keepForDriverWhile(isWithOfficer)
  },
} satisfies Folder
