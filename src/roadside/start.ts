/*
 * `recapOf(day)` (`view/dayRecord.ts`) is all that an officer is shown of a log day, on the screen and on
 * paper, and needs no network. What was driven, and where that left the driver, it asks of `elog/day/drivenDay.ts`, as
 * the officer's file does; which days he sees, of `eldfile/officersDays.ts`. `sim/officer/` holds all of them against the truck.
 *
 * The view looks at days of its own: `LogGraph` draws a `log` that it is given, or else the shown day.
 * `openRecap` is the one way in. The lock is a setting (`config/officer.ts`) that only the code takes away, never a page
 * that closes: while the phone is locked and the view isn't there, `LockNotice` covers the app and takes the code.
 *
 * Whatever is sent at the roadside goes through `waitUploadFile` (`send/`): its dialog belongs to that one
 * request, and tells of a failed one. A page that needs the phone's Wi-Fi free of the engine device calls
 * `holdOffDeviceWifi`.
 */

import { isWithOfficer } from '../config/officer.ts'
import type { Folder } from '../core/folder.ts'
import { keepPromptsWhile } from '../core/screen/prompts/prompt.ts'

export default {
  pages: { elogrecap: () => import('./view/RecapPage.vue') },
  listen() {
    keepPromptsWhile(isWithOfficer, { but: 'forAnyone' })
  },
} satisfies Folder
