/*
 * `recapOf(day)` (`view/dayRecord.ts`) holds all that an officer is shown of a log day, on the screen and on paper. It
 * needs no network. Distances and places come from `elog/day/drivenDay.ts`, and the list of days from
 * `eldfile/officersDays.ts`, as in the officer's file. `sim/officer/` compares view, paper and file with the simulated truck.
 *
 * `openRecap` opens the officer's view; nothing else does. The view has its own day, beside the log page's: `LogGraph`
 * draws the `log` that it is given. The lock is a setting (`config/officer.ts`) that only the unlock code ends. If the
 * phone is locked and the view isn't there, as after a restart, `LockNotice` covers the app and asks for the code.
 *
 * Everything that is sent at the roadside goes through `waitUploadFile` (`send/`), whose dialog shows one request and
 * tells if it fails. A page that needs the internet calls `holdOffDeviceWifi`, which keeps the phone off the engine
 * device's Wi-Fi.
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
