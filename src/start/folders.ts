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
