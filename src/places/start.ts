/*
 * Offers the delayed refresh of city names as the folder's `listen` hook.
 */
import type { Folder } from '../core/folder.ts'
import { refreshCitiesLater } from './cityServer.ts'

export default {
  listen: refreshCitiesLater,
} satisfies Folder
