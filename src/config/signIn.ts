import { record } from '../core/record.ts'
import { wholeSeconds } from '../core/time/clock.ts'
import type { Statement } from '../platform/storage/database.ts'
import { lte } from '../records/carrier/lte.ts'
import { duty } from '../records/log/duty.ts'
import { geoBackgroundMode } from './backgroundMode.ts'
import { configNumber, type Settings, storeSettings, storeSettingsWith } from './settings.ts'

/** The driver who is signed in, and the job that he is clocked into. */
const signIn = record(() => ({
  userID: '',
  userKey: '',
  /** -1 while unknown. Log rows that were written without a driver have -1, too. */
  peopleID: -1,
  /** 0 while unknown. */
  companyID: 0,
  loginStatus: false,
  /** When the job clock and the day clock were started; 0 while they don't run. */
  startClockTime: 0,
  startDayClockTime: 0,
  currentJobID: 0,
  scheduleID: 0,
  routeDetailID: 0,
}))

/** The name that the login gave. If it gave none, `getCompanyName` takes the one in the driver's profile. */
export const company = record(() => ({ companyName: '' }))

/** Goes as `USERNAME` with every request. After a login it is the person id. */
export const getUserID = () => signIn.userID
export const getUserKey = () => signIn.userKey
export const getPeopleID = () => signIn.peopleID
/** The key tells: a driver who signs out leaves his person id behind. */
export const hasDriver = () => signIn.peopleID > 0 && signIn.userKey !== ''
export const getCompanyID = () => signIn.companyID
export const getCompanyName = () => company.companyName || lte.companyName
export const getLoginStatus = () => signIn.loginStatus

// These setters change the memory only. Who wants the sign-in to outlast this run stores it with `storeSettings`.

export function setUserID(id: string): void {
  signIn.userID = id
}

export function setUserKey(key: string): void {
  signIn.userKey = key
}

/**
 * Signs the driver out, for the next runs too. `statements` and `settings` are stored in the same transaction. False if the phone couldn't
 * store it: then the driver is still signed in. His person id stays, as the log on the phone is his.
 */
export async function clearSignIn(
  statements: readonly Statement[] = [],
  settings: Settings = {},
): Promise<boolean> {
  const stored = await storeSettingsWith(statements, { ...settings, USERID: '' })
  if (!stored.ok) return false
  setUserID('')
  setUserKey('')
  // The key lies in another store, and goes last: a killed app must not keep the driver's name without his key.
  await storeSettings({ USER_KEY: '' })
  return true
}

export const isSignedIn = () => getUserID() !== '' && getUserKey() !== ''

export function setPeopleID(id: number): void {
  signIn.peopleID = id
}

export function setCompanyID(id: number): void {
  signIn.companyID = id
}

export function setCompanyName(name: string): void {
  company.companyName = name
}

export function setLoginStatus(isSignedIn: boolean): void {
  signIn.loginStatus = isSignedIn
}

export const getStartClockTime = () => signIn.startClockTime
export const getCurrentJobID = () => signIn.currentJobID
export const getScheduleID = () => signIn.scheduleID
export const getRouteDetailID = () => signIn.routeDetailID
export const isStartClockTimeSet = () => signIn.startClockTime !== 0
export const isSetCurrentJobID = () => signIn.currentJobID !== 0

export function setStartClockTime(time: number): void {
  signIn.startClockTime = wholeSeconds(time)
}

export function setCurrentJobID(id: number): void {
  signIn.currentJobID = id
}

export function setScheduleID(id: number): void {
  signIn.scheduleID = id
}

export function setRouteDetailID(id: number): void {
  signIn.routeDetailID = id
}

export function clearJobs(): void {
  setStartClockTime(0)
  Object.assign(signIn, { currentJobID: 0, routeDetailID: 0, scheduleID: 0 })
}

export const getStartDayClockTime = () => signIn.startDayClockTime

/** 0 ends the day. Until then the app goes on in the background, if the carrier wants that. */
export function setStartDayClockTime(time: number): void {
  signIn.startDayClockTime = wholeSeconds(time)
  duty.dayClockedIn = signIn.startDayClockTime !== 0
  geoBackgroundMode(duty.dayClockedIn && configNumber('RUN_BACKGROUND_MODE') === 1)
}
