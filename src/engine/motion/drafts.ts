// What a driver has written on a page and not saved yet. It outlives the app: a phone that is short of memory ends it as the camera opens.
import { configText, settingRows, storeSettings } from '../../config/settings.ts'
import type { Statement } from '../../platform/storage/database.ts'

export type Draft = {
  /** Driver, page and subject. */
  name: string
  /** When the driver last changed it. */
  since: number
  entries: object
  /** The page as it was when he began to write. */
  untouched?: string
  /** What belongs to the entries: photos, the signature, the moment of the record. */
  attached?: object
}

export function readDrafts(): Draft[] {
  try {
    return JSON.parse(configText('UNSAVED_PAGES') || '[]')
  } catch {
    return []
  }
}

const without = (names: string[]) => readDrafts().filter(({ name }) => !names.includes(name))
const settingOf = (drafts: Draft[]) => ({ UNSAVED_PAGES: JSON.stringify(drafts) })

/** A driver leaves few pages unfinished. Of those, the oldest that nobody has come back to goes first. */
const MOST = 8

/** `before`: the name that the page's draft had until now. Its subject may change as the driver writes. */
export const keepDraft = (draft: Draft, before: string): Promise<boolean> =>
  storeSettings(settingOf([...without([before, draft.name]), draft].slice(-MOST)))

export async function dropDraft(name: string): Promise<void> {
  if (readDrafts().some((draft) => draft.name === name)) await storeSettings(settingOf(without([name])))
}

/** For the transaction that stores what was written: its draft goes with it, or both stay. */
export const draftGone = (name: string): Statement[] => settingRows(settingOf(without([name])))
