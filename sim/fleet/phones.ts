// How phones change hands, and what the diary says of the time between two of them.
import { DATABASE } from '../../src/config/database/databaseName.ts'
import { HOUR, MINUTE, SECOND } from '../../src/core/text/units.ts'
import { roundLastMin } from '../../src/core/time/clock.ts'
import type { HomeTimeZone } from '../../src/records/app/timezoneList.ts'
import { DRIVING, type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../../src/records/log/elogRow.ts'
import { endRun } from '../restart/startApp.ts'
import { isSigned } from '../weeks/audit.ts'
import { choose } from '../weeks/happenings.ts'
import { catchUp, restart, signIn, switchOn } from '../weeks/phoneInCab.ts'
import { minuteAfter, note } from '../weeks/week.ts'
import type { Fleet, Phone, Trucker } from './fleet.ts'
import { faultOfEntry } from './papers.ts'

/** A killed app is started again, a drive ends, and the log has heard of his last choice. */
export async function comesToRest(trucker: Trucker): Promise<void> {
  await findsAppAlive(trucker)
  if (trucker.duty === DRIVING) choose(trucker, ON_DUTY, {})
  for (let left = 10; left > 0 && trucker.unconfirmed; left--) {
    await trucker.time.passes(30 * SECOND)
    await findsAppAlive(trucker)
  }
}

export async function findsAppAlive(trucker: Trucker): Promise<void> {
  if (!trucker.phone) return
  if (trucker.app.life.isDead()) await restart(trucker)
  trucker.phone.app = trucker.app
}

/** The phone that he had stays behind as it is: running, signed in, perhaps on duty and without a network. */
export async function takes(trucker: Trucker, phone: Phone, zone?: HomeTimeZone): Promise<void> {
  if (trucker.phone) await comesToRest(trucker)
  note(trucker, `takes phone ${phone.name}`)
  Object.assign(trucker, { phone, handsets: [phone.handset] })
  if (phone.app && phone.user === trucker && !phone.app.life.isDead()) trucker.app = phone.app
  else await starts(trucker)
  trucker.app.phone.network.switchTo('4g')
  if (await reachesLogin(trucker, phone)) await signsIn(trucker, phone, zone)
  Object.assign(phone, { app: trucker.app, user: trucker })
  Object.assign(trucker, { lastPhone: phone, hasLostPhone: false })
}

async function starts(trucker: Trucker): Promise<void> {
  trucker.app = await switchOn(trucker)
}

/** An app whose key counts no more finds that out, and begins anew. False where he is still signed in. */
async function reachesLogin(trucker: Trucker, phone: Phone): Promise<boolean> {
  for (let left = 40; left > 0; left--) {
    await trucker.time.passes(15 * SECOND)
    const { exited, reloads } = trucker.app.phone.lifeCycle
    if (exited || reloads > 0) await starts(trucker)
    else if (trucker.app.topPage() === 'login') return true
    else if (phone.user === trucker && isSignedInOn(trucker, phone)) return false
  }
  throw new Error(`Nobody can sign in on ${phone.name}`)
}

/** As the carrier knows it. */
function isSignedInOn({ carrier, driver }: Trucker, { name }: Phone): boolean {
  const { details, isSignedIn = false } = carrier.holdings.devices[driver.id] ?? {}
  return isSignedIn && JSON.parse(details!).uuid === name
}

async function signsIn(trucker: Trucker, phone: Phone, zone?: HomeTimeZone): Promise<void> {
  const { diary, duty } = trucker
  const possible = tellAbsence(trucker, phone)
  const from = roundLastMin(Date.now()) - MINUTE
  await signIn(trucker, zone)
  // A minute more or less where he changes phones doesn't matter, but for driving.
  diary.amend(from, minuteAfter(Date.now()) - MINUTE, (duties) =>
    duties?.join() === `${DRIVING}` ? duties : duties && [...duties, duty, trucker.duty],
  )
  if (possible.includes(trucker.duty)) return
  const text = `${trucker.name} was in ${possible} and begins on ${phone.name} with ${trucker.duty}`
  const kind = trucker.hasLostPhone ? 'works on after a lost phone' : 'begins with another duty'
  trucker.faults.push({ kind, text })
}

/** What the log may say of the time that no phone told, and with which duties he may begin now. */
function tellAbsence(trucker: Trucker, phone: Phone): Duty[] {
  const { diary, duty, toldUntil, lastPhone, hasLostPhone } = trucker
  if (toldUntil === 0) return [OFF_DUTY, SLEEPER, ON_DUTY]
  const now = roundLastMin(Date.now())
  const heard = lastHeard(trucker)
  const isKnown = heard.duty === duty || lastPhone === phone
  const others: Duty[] = isKnown ? [] : [heard.duty === DRIVING ? ON_DUTY : heard.duty, OFF_DUTY]
  const wasLongAway = now - toldUntil > HOUR + 2 * MINUTE
  const possible: Duty[] =
    duty <= SLEEPER ? [duty] : hasLostPhone && wasLongAway ? [OFF_DUTY] : [ON_DUTY, OFF_DUTY]
  const all = [...possible, ...others]
  if (now - toldUntil > 2 * MINUTE) diary.amend(toldUntil, now, () => all)
  return all
}

/** The last duty that the carrier knows of him, and until when. */
export function lastHeard({ carrier, driver }: Trucker): { duty: Duty; until: number } {
  const last = carrier.holdings.logs[driver.id].findLast(({ DUTYSTATUS }) => DUTYSTATUS <= ON_DUTY)!
  return { duty: last.DUTYSTATUS as Duty, until: last.ENDTIME }
}

export function switchesOff(phone: Phone): void {
  endRun(phone.app)
  phone.app = undefined
}

/** He goes off duty, if he worked. */
export async function signsOut(trucker: Trucker): Promise<void> {
  const { phone, app, time } = trucker
  await comesToRest(trucker)
  if (trucker.duty > SLEEPER) choose(trucker, OFF_DUTY, {})
  app.phone.network.switchTo('4g')
  trucker.carrier.suffer()
  await time.passes(MINUTE)
  await catchUp(trucker)
  note(trucker, `signs out of ${phone?.name}`)
  const { logOut } = await trucker.app.hands()
  void logOut()
  for (let left = 10; left > 0 && !trucker.app.phone.lifeCycle.exited; left--) await time.passes(15 * SECOND)
  if (!trucker.app.phone.lifeCycle.exited) throw new Error(`${trucker.name} can't leave ${phone?.name}`)
  switchesOff(phone!)
  phone!.user = undefined
  trucker.phone = undefined
}

/** What only it knew is gone. From its last word on he was off duty. */
export async function loses(fleet: Fleet, trucker: Trucker): Promise<void> {
  const { phone, diary } = trucker
  if (!phone) return
  await comesToRest(trucker)
  note(trucker, `loses phone ${phone.name}`)
  const { duty, until } = lastHeard(trucker)
  const [first] = await unsent(phone, trucker)
  diary.amend(Math.min(first ?? until, until), minuteAfter(Date.now()), () => undefined)
  for (const entry of phone.entries) if (faultOfEntry(trucker, entry)) entry.outcome = 'unknown'
  for (const day of trucker.signed.keys()) if (!isSigned(trucker, day)) trucker.signed.delete(day)
  switchesOff(phone)
  fleet.phones.splice(fleet.phones.indexOf(phone), 1)
  Object.assign(trucker, { phone: undefined, hasLostPhone: true, toldUntil: until, duty })
}

/** When the log rows begin that the carrier hasn't heard from this phone. */
export async function unsent({ handset }: Phone, { driver }: Trucker): Promise<number[]> {
  const opened = await handset.databases.open(DATABASE)
  if (!opened.ok) return []
  const sql = 'SELECT starttime FROM elog WHERE peopleid = ? AND uploaded <> 1 ORDER BY starttime'
  const read = await opened.value.transact([{ sql, values: [driver.id] }])
  return read.ok ? read.value[0].rows.map(({ starttime }) => Number(starttime)) : []
}
