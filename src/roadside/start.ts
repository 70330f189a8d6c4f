import type { Folder } from '../core/folder.ts'

export default {} satisfies Folder
