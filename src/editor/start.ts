import type { Folder } from '../core/folder.ts'

export default {
  pages: {},
} satisfies Folder
