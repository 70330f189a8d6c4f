// How phones change hands.
import { DATABASE } from '../../src/config/database/databaseName.ts'
import { GET_ELDUSER_SETTINGS } from '../../src/core/commands.ts'
import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { type HomeTimeZone, timezoneList } from '../../src/records/app/timezoneList.ts'
import { DRIVING, OFF_DUTY, ON_DUTY, SLEEPER } from '../../src/records/log/elogRow.ts'
import { endRun } from '../restart/startApp.ts'
import { isSigned, type Span } from '../weeks/audit.ts'
import { choose } from '../weeks/happenings.ts'
import { beginsHere, catchUp, restart, signIn, switchOn } from '../weeks/phoneInCab.ts'
import { minuteAfter, note } from '../weeks/week.ts'
import { lastHeard, tellAbsence, tellHandover } from './absence.ts'
import type { Fleet, Phone, Trucker } from './fleet.ts'
import { faultOfEntry } from './papers.ts'
import { isLostWith } from './sayings.ts'

export const [, EASTERN, CENTRAL] = timezoneList

/** Ends a drive, and waits until the log has the driver's last choice. */
export async function comesToRest(trucker: Trucker): Promise<void> {
  await findsAppAlive(trucker)
  if (trucker.duty === DRIVING) choose(trucker, ON_DUTY, {})
  for (let left = 10; left > 0 && trucker.unconfirmed; left--) {
    await trucker.time.passes(30 * SECOND)
    await findsAppAlive(trucker)
  }
}

/** Starts an app again that was killed, or is about to be. If the app has found out that the driver works elsewhere, he signs in anew. */
export async function findsAppAlive(trucker: Trucker): Promise<void> {
  const { phone } = trucker
  if (!phone) return
  // The app may find out only after its start that the driver works elsewhere.
  while (trucker.app.life.isDead() || trucker.app.life.isDoomed()) {
    if (trucker.app.phone.lifeCycle.reloads > 0) await signsInOn(trucker, phone, phone.zone)
    else await restart(trucker)
  }
  // The driver may have started the app again himself.
  phone.app = trucker.app
}

/** The driver takes a phone. The one that he had stays behind as it is: running, signed in, perhaps on duty and without a network. */
export async function takes(trucker: Trucker, phone: Phone, zone = CENTRAL): Promise<void> {
  if (trucker.phone) {
    await comesToRest(trucker)
    // The old phone lives on, and knows what the driver did until now.
    trucker.toldUntil = minuteAfter(Date.now())
  }
  note(trucker, `takes phone ${phone.name}`)
  await signsInOn(trucker, phone, zone)
}

async function signsInOn(trucker: Trucker, phone: Phone, zone: HomeTimeZone): Promise<void> {
  Object.assign(trucker, { phone, handsets: [phone.handset] })
  trucker.carrier.suffer()
  const wasOff = !phone.app
  if (phone.app && phone.user === trucker && !phone.app.life.isDead()) trucker.app = phone.app
  else await starts(trucker)
  trucker.app.phone.network.switchTo('4g')
  const { toldUntil } = trucker
  if (await reachesLogin(trucker, phone)) {
    // Until the driver has signed in, this phone tells nothing of him.
    Object.assign(trucker, { toldUntil })
    await signsIn(trucker, phone, zone)
  } else if (wasOff) comesBack(trucker, phone)
  Object.assign(phone, { app: trucker.app, user: trucker })
  Object.assign(trucker, { lastPhone: phone, hasLostPhone: false })
}

/** The driver switches on a phone on which he is still signed in. If it asks him what he did, he says that he went on. */
function comesBack(trucker: Trucker, phone: Phone): void {
  const { diary, duty, toldUntil } = trucker
  tellAbsence(trucker, phone)
  if (Date.now() - toldUntil > MINUTE) diary.amend(toldUntil, Date.now(), (duties = []) => [...duties, duty])
  beginsHere(trucker)
}

async function starts(trucker: Trucker): Promise<void> {
  trucker.app = await switchOn(trucker)
}

/**
 * Waits until the app asks for a sign-in: it finds out that the driver's key no longer counts, and begins anew. False if he is still signed
 * in.
 */
async function reachesLogin(trucker: Trucker, phone: Phone): Promise<boolean> {
  for (let left = 40; left > 0; left--) {
    await trucker.time.passes(15 * SECOND)
    if (trucker.app.life.isDead()) await starts(trucker)
    else if (trucker.app.topPage() === 'login') return true
    else if (phone.user === trucker && isSignedInOn(trucker, phone)) return false
  }
  throw new Error(`Nobody can sign in on ${phone.name}`)
}

export function isSignedInOn({ carrier, driver }: Trucker, { name }: Phone): boolean {
  const { details, isSignedIn = false } = carrier.holdings.devices[driver.id] ?? {}
  return isSignedIn && JSON.parse(details!).uuid === name
}

async function signsIn(trucker: Trucker, phone: Phone, zone: HomeTimeZone): Promise<void> {
  const { random, duty } = trucker
  if (zone !== CENTRAL) note(trucker, `picks ${zone.shortname} time`)
  const possible = tellAbsence(trucker, phone)
  const from = Date.now()
  if (random.chance(20)) await failsToSignIn(trucker, zone)
  if (trucker.app.topPage() === 'login') await signIn(trucker, zone)
  else beginsHere(trucker)
  phone.zone = zone
  tellHandover(trucker, from, duty)
  if (possible.includes(trucker.duty)) return
  const text = `${trucker.name} was in ${possible} and begins on ${phone.name} with ${trucker.duty}`
  const kind = trucker.hasLostPhone ? 'works on after a lost phone' : 'begins with another duty'
  trucker.faults.push({ kind, text })
}

/** A sign-in whose answer gets lost, or during which the app is killed. The driver may be signed in afterwards, or not. */
async function failsToSignIn(trucker: Trucker, zone: HomeTimeZone): Promise<void> {
  const { carrier, random, time, app } = trucker
  const isKilled = random.chance(50)
  note(trucker, isKilled ? 'signs in, and the app is killed' : 'signs in, and the answer gets lost')
  if (isKilled) isDoomed(trucker, 40)
  else carrier.suffer({ kind: 'loses replies', command: GET_ELDUSER_SETTINGS, times: 1 })
  app.signIn(trucker.driver).catch(() => 'no answer')
  await time.passes(5 * SECOND)
  if (app.pageStack.pages.at(-1)?.options.choose) app.choosesZone(zone)
  await time.passes(40 * SECOND)
  carrier.suffer()
  if (isKilled) await starts(trucker)
  await time.passes(10 * SECOND)
}

/** Has the app killed after some transactions. */
export function isDoomed({ app, random }: Trucker, longest = 60): void {
  app.life.endsAfter(1 + random.below(longest), random.oneOf(['stored', 'lost']))
}

export function switchesOff(phone: Phone): void {
  endRun(phone.app)
  phone.app = undefined
}

/** With a network, the app may find out that the driver works elsewhere. Then he signs in on it again. */
export async function sendsWhatWaits(trucker: Trucker): Promise<void> {
  do {
    await findsAppAlive(trucker)
    await catchUp(trucker)
  } while (trucker.app.life.isDead())
}

/** The driver signs out. If he was at work, he goes off duty first. */
export async function signsOut(trucker: Trucker): Promise<void> {
  const { phone, time, carrier } = trucker
  if (!phone) return
  await comesToRest(trucker)
  if (trucker.duty > SLEEPER) choose(trucker, OFF_DUTY, {})
  carrier.suffer()
  await time.passes(MINUTE)
  await sendsWhatWaits(trucker)
  note(trucker, `signs out of ${phone.name}`)
  const { logOut } = await trucker.app.hands()
  void logOut()
  const { lifeCycle } = trucker.app.phone
  for (let left = 10; left > 0 && !lifeCycle.exited; left--) await time.passes(15 * SECOND)
  if (!lifeCycle.exited) throw new Error(`${trucker.name} can't leave ${phone.name}`)
  switchesOff(phone)
  phone.user = undefined
  trucker.phone = undefined
}

/** The driver loses his phone. What he did since its last upload isn't known any more. */
export async function loses(fleet: Fleet, trucker: Trucker): Promise<void> {
  const { phone, diary } = trucker
  if (!phone) return
  await comesToRest(trucker)
  note(trucker, `loses phone ${phone.name}`)
  const { duty, until } = lastHeard(trucker)
  diary.amend(until, minuteAfter(Date.now()), () => undefined)
  // A colleague may have worked with this phone before.
  for (const each of fleet.truckers) await isForgotten(each, phone)
  switchesOff(phone)
  fleet.phones.splice(fleet.phones.indexOf(phone), 1)
  Object.assign(trucker, { phone: undefined, hasLostPhone: true, toldUntil: until, duty })
}

/** Forgets what only this phone knew of the driver. */
async function isForgotten(trucker: Trucker, phone: Phone): Promise<void> {
  const { diary, signed, entries } = trucker
  const rows = await unsent(phone, trucker)
  for (const { starttime, endtime } of rows) diary.amend(starttime, minuteAfter(endtime), () => undefined)
  for (const entry of entries)
    if (phone.entries.includes(entry) && faultOfEntry(trucker, entry)) entry.outcome = 'unknown'
  isLostWith(trucker, phone)
  for (const { logdate } of rows) if (!isSigned(trucker, logdate)) signed.delete(logdate)
}

/** The log rows that the carrier hasn't heard from this phone. */
export async function unsent({ handset }: Phone, { driver }: Trucker) {
  const opened = await handset.databases.open(DATABASE)
  if (!opened.ok) return []
  const sql = 'SELECT logdate, starttime, endtime FROM elog WHERE peopleid = ? AND uploaded <> 1'
  const read = await opened.value.transact([{ sql, values: [driver.id] }])
  return read.ok ? (read.value[0].rows as (Span & { logdate: number })[]) : []
}
