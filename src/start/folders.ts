/*
 * The start has two halves. `main.ts` holds the frame and the login page, and nothing that needs the database. `work.ts`
 * brings the rest. All that `App.vue` and `LoginPage.vue` import is read before the first screen: `npm run bench` shows
 * what an import costs. So the frame learns from `records/` what is open, and loads that only then.
 *
 * For a signed-in driver the log opens before anything else (`phoneStorage.ts`), while the phone reads `work.ts` and what
 * it imports. These are built as three files that are read side by side. The track is read first, as the hours need it.
 * Work that goes through all folders uses `run/inPieces.ts`, so that no tap waits for all of them.
 *
 * Until his home page is there, a signed-in driver sees a picture of it (`glance/`). The last run has drawn one for each
 * minute in which he may come back, and `ahead.js` shows it before any other code is there. Old hours must never pass for
 * present ones: whatever changes the hours drops the pictures at once (`noteGlance.ts`).
 */

import backup from '../backup/start.ts'
import comms from '../comms/start.ts'
import config from '../config/start.ts'
import type { Folder } from '../core/folder.ts'
import editor from '../editor/start.ts'
import elog from '../elog/start.ts'
import engine from '../engine/start.ts'
import home from '../home/start.ts'
import hos from '../hos/start.ts'
import inspection from '../inspection/start.ts'
import jobs from '../jobs/start.ts'
import linkSerial from '../link_serial/start.ts'
import linkWifiBle from '../link_wifi_ble/start.ts'
import location from '../location/start.ts'
import login from '../login/start.ts'
import manifest from '../manifest/start.ts'
import papers from '../papers/start.ts'
import places from '../places/start.ts'
import recording from '../recording/start.ts'
import roadside from '../roadside/start.ts'
import server from '../server/start.ts'
import upload from '../upload/start.ts'

/** From the ground up. Each step of the start goes through the folders in this order. */
export const FOLDERS: Folder[] = [
  config,
  server,
  places,
  elog,
  hos,
  location,
  engine,
  linkWifiBle,
  linkSerial,
  recording,
  papers,
  jobs,
  manifest,
  inspection,
  upload,
  backup,
  roadside,
  comms,
  editor,
  login,
  home,
]
