/*
 * The start has two halves. `main.ts` holds the frame and the login page, and nothing that needs the
 * database; `work.ts` brings all the rest. What `App.vue` or `LoginPage.vue` import is read before the first
 * screen, so the frame learns from `records/` what is open and loads it then: `npm run bench` shows what an
 * import costs. For a driver who is signed in the log opens before all else (`phoneStorage.ts`) while the
 * phone reads `work.ts` and what it imports, built as three files that run one after the other. His hours wait
 * for the track, so that is read first. Whatever has all folders do something goes through `run/inPieces.ts`: a tap
 * never waits for all of them.
 *
 * Until his home page is there, a signed-in driver sees a picture of it (`glance/`). The run before has drawn it for each
 * minute in which he may come back, and `ahead.js` shows it before any other code is there. Old hours must never pass for
 * present ones: whatever changes them drops the pictures at once (`noteGlance.ts`).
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

/** From the ground up: each step of the start goes through them in this order. */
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
