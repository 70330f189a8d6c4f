// Where this run of the app stands. Written by start/, login/ and recording/.
import { record } from '../../core/record.ts'

export type AppState = {
  appStartTime: number
  /** The database was found empty: a fresh install, or a lost one. */
  appReinstalled: boolean
  /** The driver chose it after an abnormal exit: nothing stored is read back. */
  safeMode: boolean
  /** What the last run left behind has been read: only then may it be written again. */
  memorySnapShotLoaded: boolean
  appIsReady: boolean
  /** An administrator pairs the phone from the login page: the engines that it hears are other trucks'. */
  adminMode: boolean
  lastResume: number
  /** When recording/ last saw the app's timers run; 0 before that. */
  lastAwakeAt: number
  /** 0 while the driver hasn't agreed to the terms of use. */
  agreedToTerms: number
  logoutInProcess: boolean
  shuttingDown: boolean
  /** The server's wish: the position service ends with the app. */
  closeGPSOnExit: boolean
}

export const appState = record<AppState>(() => ({
  appStartTime: Date.now(),
  appReinstalled: false,
  safeMode: false,
  memorySnapShotLoaded: false,
  appIsReady: false,
  adminMode: false,
  lastResume: 0,
  lastAwakeAt: 0,
  agreedToTerms: 0,
  logoutInProcess: false,
  shuttingDown: false,
  closeGPSOnExit: false,
}))
