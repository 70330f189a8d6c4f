/*
 * Signs drivers in and out and tells the phone who they are. The commands in `OPEN_SIGN_IN` work
 * on a `Visit`, before a driver is known, and find him by his email address; those in
 * `SIGN_IN_COMMANDS` get a `Call` that already names him. Both sides share `carrier.devices`,
 * which holds the last phone of each driver: a login writes it, a logout marks it as signed out,
 * and the next login compares itself with it.
 */
import {
  GET_ELDUSER_SETTINGS,
  GET_USER_SETTINGS,
  LOGIN_FINDER_APP,
  RESET_PASSWORD,
  SET_LOGOUT,
} from '../../../src/core/commands.ts'
import { OFF_DUTY, ON_DUTY } from '../../../src/records/log/elogRow.ts'
import { type Handler, numberOf, type Visit } from '../call.ts'
import { COMPANY, type Driver, firstDrivers } from '../company.ts'
import { nextID, type Row } from '../holdings.ts'
import type { LogRow } from '../logRow.ts'
import { PLACES } from '../places.ts'
import { summariesOf } from '../summaries.ts'

/** Who the driver is, for whom he works, and how his app behaves. */
function profileOf(driver: Driver): Row {
  const home = PLACES[driver.home]
  return {
    ...COMPANY,
    PeopleID: driver.id,
    PeopleName: driver.name,
    PeopleRole: 'Driver',
    DriverID: driver.licence,
    UserEmail: driver.email,
    TerminalAddress: home.JobAddress,
    TerminalCity: home.JobCity,
    TerminalState: home.JobState,
    TerminalZip: home.JobZipcode,
    TerminalLat: String(home.JobLat),
    TerminalLon: String(home.JobLon),
    AppMode: 3,
    CourierMode: 0,
    ModemReadFrequency: 10000,
    BlockAppInMotion: 1,
    UpdateAppFromServer: 0,
    AGREEMENT: driver.agreedAt,
    DUAL_COMM_DEVICE_LIST: [],
  }
}

/**
 * The details are JSON text. Missing or empty ones give undefined, so two logins without details
 * count as the same phone; text that isn't JSON throws.
 */
const uuidOf = (details: unknown): unknown => {
  if (typeof details !== 'string' || !details) return undefined
  return JSON.parse(details).uuid
}

function login(visit: Visit): ReturnType<Handler> {
  const { fields, carrier } = visit
  // This comes before the search, so that the request that creates an account also signs in to it.
  // If the address is taken, nothing is created and the password has to match as usual.
  if (fields.ELDCREATE === 'C') createAccount(visit)
  const driver = carrier.drivers.find(({ email }) => email === fields.PEOPLEMAIL)
  // `!driver` isn't redundant: with an unknown address and no password in the request, both sides
  // of the comparison are undefined and thus equal.
  if (driver?.password !== fields.ELDPASSWORD || !driver) return 'Your email address or password is wrong.'

  const last = carrier.devices[driver.id]
  const isSameDevice = last !== undefined && uuidOf(last.details) === uuidOf(fields.MOBILE_DETAILS)
  // Another phone is still signed in, so this one is told and nothing changes yet. The phone can
  // repeat the request with `FORCE_LOGIN` 1 to take over.
  if (last?.isSignedIn && !isSameDevice && numberOf(fields.FORCE_LOGIN) !== 1) {
    return { MISSING_LOGOUT: 1, PEOPLEID: driver.id }
  }
  // With a new key, the driver's last phone is signed out.
  if (last && !isSameDevice) driver.key = `${driver.key}-${nextID(carrier)}`
  // The entry is replaced, not altered, so `last` still describes the former phone when the reply
  // sends it as `LoginDeviceDetails`.
  carrier.devices[driver.id] = { details: String(fields.MOBILE_DETAILS ?? ''), isSignedIn: true }
  return {
    ...profileOf(driver),
    USERKEY: driver.key,
    LoginDeviceDetails: last?.details,
    CurrentActivity: lastDuty(carrier.logs[driver.id]),
    CLEAR_ELD_ON_LOGIN: 0,
    RELEASED_VERSION: 6010,
    API_TIMEOUT: 30000,
    DOTInspectionUnlockCode: '4471',
  }
}

/** The last row may be an inspection or a violation, which is no duty. */
const lastDuty = (rows: LogRow[] = []) =>
  rows.findLast(({ DUTYSTATUS }) => DUTYSTATUS <= ON_DUTY)?.DUTYSTATUS ?? OFF_DUTY

/** A new driver starts without a log, from the yard. */
function createAccount({ fields, carrier }: Visit): void {
  const email = String(fields.PEOPLEMAIL)
  if (carrier.drivers.some((driver) => driver.email === email)) return
  const id = 50400 + nextID(carrier)
  // `firstDrivers` builds new objects at each call, so the pattern has its initial values even if
  // that driver has changed since. Home, zone, truck, trailer and load are taken over from him;
  // the fields named in the push are the new driver's own.
  const [pattern] = firstDrivers()
  const name = nameIn(email)
  const password = String(fields.ELDPASSWORD)
  carrier.drivers.push({ ...pattern, id, name, email, password, key: `new-${id}`, licence: '', agreedAt: 0 })
}

/** "noah.tate@..." becomes Noah Tate: a driver without first and last name can't go on duty. */
const nameIn = (email: string) =>
  email
    .split('@')[0]
    .split(/[._-]/)
    .map((word) => word.charAt(0).toUpperCase() + word.slice(1))
    .join(' ')

/**
 * Hands out the driver's present key and leaves `carrier.devices` alone, so this login doesn't
 * sign his phone out.
 */
function loginToFinder({ fields, carrier }: Visit): ReturnType<Handler> {
  const driver = carrier.drivers.find(({ email }) => email === fields.EMAIL)
  if (driver?.password !== fields.PASSWORD || !driver) return 'Your email address or password is wrong.'
  return {
    USERKEY: driver.key,
    PEOPLEID: driver.id,
    COMPANYID: COMPANY.CompanyID,
    PINGMINUTES: 60,
    CONNECTLOGGEDOUT: 15 * 60_000,
  }
}

export const OPEN_SIGN_IN: Record<number, Handler<Visit>> = {
  [GET_ELDUSER_SETTINGS]: login,
  [LOGIN_FINDER_APP]: loginToFinder,
  [RESET_PASSWORD]: ({ fields, carrier }) =>
    carrier.drivers.some(({ email }) => email === fields.EMAIL) ? {} : 'Nobody here has this email address.',
}

export const SIGN_IN_COMMANDS: Record<number, Handler> = {
  [GET_USER_SETTINGS]: (call) => ({ ...profileOf(call.driver), ELDSUMMARY: summariesOf(call) }),
  // The device entry stays, with its details: a later login from the same phone keeps its key, and
  // one from another phone gets in without `FORCE_LOGIN` but still brings a new key.
  [SET_LOGOUT]({ carrier, driver }) {
    const device = carrier.devices[driver.id]
    if (device) device.isSignedIn = false
    return {}
  },
}
