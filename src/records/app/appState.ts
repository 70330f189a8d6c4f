// How far the app has started, and whether it is ending. Written by start/, login/ and recording/.
import { record } from '../../core/record.ts'

export type AppState = {
  appStartTime: number
  /** The database was found empty: a fresh install, or a lost one. */
  appReinstalled: boolean
  /** After an abnormal exit, the driver chose to start without the stored state. */
  safeMode: boolean
  /** The stored state of the last run has been read. Before that it mustn't be overwritten. */
  memorySnapShotLoaded: boolean
  /** An administrator pairs trucks from the login page. The engines that the phone hears meanwhile aren't the route truck's. */
  adminMode: boolean
  /** When the app's timers last ran: a long pause means that the phone has slept. 0 before the first time. */
  lastAwakeAt: number
  /** 0 while the driver hasn't agreed to the terms of use. */
  agreedToTerms: number
  logoutInProcess: boolean
  shuttingDown: boolean
  /** The position service ends with the app, as the server wishes. */
  closeGPSOnExit: boolean
}

export const appState = record<AppState>(() => ({
  appStartTime: Date.now(),
  appReinstalled: false,
  safeMode: false,
  memorySnapShotLoaded: false,
  adminMode: false,
  lastAwakeAt: 0,
  agreedToTerms: 0,
  logoutInProcess: false,
  shuttingDown: false,
  closeGPSOnExit: false,
}))
