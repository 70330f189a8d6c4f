import { HOUR, MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayDelta, roundLastMin, todayMidnight } from '../../src/core/time/clock.ts'
import { CERTIFIED, DRIVING, type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../../src/records/log/elogRow.ts'
import type { LogRow } from '../carrier/logRow.ts'
import type { Random } from '../random.ts'
import { isDuty, type Span, serverDay } from '../weeks/audit.ts'
import { choose, clockLeaps, serverTrouble } from '../weeks/happenings.ts'
import { DUTY_NAMES, note, timeText } from '../weeks/week.ts'
import { tellSignature } from './absence.ts'
import { addsSomething, beginsInTruck, movesSpecially, takesTruck } from './additions.ts'
import { crossesBorder } from './border.ts'
import { type Fleet, type LogEntry, newPhone, type Phone, type Trucker } from './fleet.ts'
import { runsOf } from './judge.ts'
import { LONG_SLEEP } from './longSleep.ts'
import { fillsIn } from './papers.ts'
import {
  CENTRAL,
  comesToRest,
  EASTERN,
  findsAppAlive,
  isDoomed,
  isSignedInOn,
  loses,
  signsOut,
  takes,
} from './phones.ts'
import { dutyAt, standsUnder, takesBack } from './sayings.ts'

type Happening = (trucker: Trucker, fleet: Fleet) => unknown

const UNDRIVEN = [OFF_DUTY, SLEEPER, ON_DUTY] as const

/** What can happen to a driver who has a phone in hand, and how often. */
const HAPPENINGS: [Happening, number][] = [
  [(trucker) => goes(trucker, trucker.random.oneOf(UNDRIVEN)), 12],
  [(trucker) => drives(trucker, (3 + trucker.random.below(25)) * MINUTE), 7],
  [acceptsSomeDrive, 3],
  [(trucker, fleet) => fillsIn(fleet, trucker, 'inspection'), 6],
  [(trucker, fleet) => fillsIn(fleet, trucker, 'fuel'), 4],
  [crossesBorder, 2],
  [(trucker) => hasNetwork(trucker, 'none'), 6],
  [(trucker) => hasNetwork(trucker, '4g'), 2],
  [serverTrouble, 3],
  [takesOther, 8],
  [goesOnWithOld, 3],
  [signsOut, 4],
  [lends, 2],
  [swaps, 2],
  [losesPhone, 2],
  [(trucker) => signsDay(trucker), 5],
  [officeEdits, 5],
  [signsWhileOfficeEdits, 3],
  [addsSomething, 14],
  [movesSpecially, 3],
  [takesOtherTruck, 3],
  [clocksAreWrong, 3],
]
const LOTS = HAPPENINGS.flatMap(([happening, times]) => Array<Happening>(times).fill(happening))

export async function somethingHappens(fleet: Fleet, random: Random): Promise<void> {
  const trucker = random.oneOf(fleet.truckers)
  for (const each of fleet.truckers) each.random = random
  if (trucker.phone) {
    await comesToRest(trucker)
    if (random.chance(10)) isDoomed(trucker)
    if (!trucker.app.life.isDoomed() && random.chance(40)) {
      const count = 1 + random.below(12)
      note(trucker, `has a full phone for ${count} writes`)
      trucker.app.life.refusesWrites(count)
    }
    await random.oneOf(LOTS)(trucker, fleet)
  } else await takesOther(trucker, fleet)
  await fleet.time.passes(MINUTE + random.below(2 * MINUTE))
}

export async function goes(trucker: Trucker, duty: (typeof UNDRIVEN)[number]): Promise<void> {
  choose(trucker, duty, {})
  await trucker.time.passes(30 * SECOND)
}

export async function drives(trucker: Trucker, ms: number): Promise<void> {
  choose(trucker, DRIVING, {})
  await trucker.time.passes(ms)
  await comesToRest(trucker)
}

/** The driver accepts a drive that his log lacks, and the engine device's memory tells. */
export async function acceptsDrive(trucker: Trucker, starttime: number, endtime: number): Promise<void> {
  note(trucker, `accepts a drive ${timeText(starttime)}-${timeText(endtime)}`)
  const { layDutyOver } = await trucker.app.hands()
  const drive = { status: DRIVING, starttime, endtime, city: 'Joplin', state: 'MO' } as const
  void layDutyOver(drive, { once: true }).then(({ outcome }) => {
    note(trucker, `hears of his drive: ${outcome}`)
    if (outcome !== 'changed') return
    trucker.diary.correct(starttime, endtime, DRIVING)
    takesBack(trucker, starttime, endtime)
  })
  await trucker.time.passes(5 * SECOND)
}

/** The driver accepts a drive in the midst of today's work, if he has worked for half an hour. */
async function acceptsSomeDrive(trucker: Trucker): Promise<void> {
  const { phone, app, random } = trucker
  if (app.life.isDoomed() || phone?.zone !== CENTRAL) return
  const worked = (await app.readDay(todayMidnight())).filter(
    ({ status, starttime, endtime }) => status === ON_DUTY && endtime - starttime > 30 * MINUTE,
  )
  if (worked.length === 0) return
  const start = random.oneOf(worked).starttime + 5 * MINUTE
  await acceptsDrive(trucker, start, start + (5 + random.below(15)) * MINUTE)
}

export function hasNetwork(trucker: Trucker, kind: 'none' | '4g'): void {
  note(trucker, `has ${kind === 'none' ? 'no' : 'a'} network on ${trucker.phone?.name}`)
  trucker.app.phone.network.switchTo(kind)
}

export const freePhones = ({ phones, truckers }: Fleet): Phone[] =>
  phones.filter((phone) => truckers.every((trucker) => trucker.phone !== phone))

/** The colleague whose phone this still is for the carrier: he went on with another phone, which has no network. */
export const colleagueOn = ({ truckers }: Fleet, phone: Phone, trucker: Trucker) =>
  truckers.find((other) => other !== trucker && phone.user === other && isSignedInOn(other, phone))

/** The driver takes another phone. Sometimes he picks the wrong home terminal there. */
export async function takesOther(trucker: Trucker, fleet: Fleet): Promise<void> {
  const { random } = trucker
  const zone = random.chance(10) ? EASTERN : CENTRAL
  const free = freePhones(fleet).filter((phone) => !colleagueOn(fleet, phone, trucker))
  if (free.length > 0) await takes(trucker, random.oneOf(free), zone)
}

/**
 * The driver goes on with a phone that he had left behind. Without a network, that one doesn't know that he has signed in elsewhere since.
 */
async function goesOnWithOld(trucker: Trucker, fleet: Fleet): Promise<void> {
  const phone = freePhones(fleet).find(
    ({ user, app }) => user === trucker && app?.phone.network.kind() === 'none' && !app.life.isDead(),
  )
  if (!phone) return
  note(trucker, `goes on with phone ${phone.name}, which has no network`)
  Object.assign(trucker, { phone, handsets: [phone.handset], app: phone.app, lastPhone: phone })
  // This may be the duty that the old phone still shows.
  await goes(trucker, trucker.random.oneOf(UNDRIVEN))
}

/** A colleague works on the driver's phone for a while. Then both go back to their own. */
async function lends(trucker: Trucker, fleet: Fleet): Promise<void> {
  const { phone, random } = trucker
  const colleague = random.oneOf(fleet.truckers.filter((other) => other !== trucker))
  const others = colleague.phone
  await signsOut(trucker)
  await takes(colleague, phone!)
  await goes(colleague, ON_DUTY)
  await drives(colleague, 5 * MINUTE)
  await signsOut(colleague)
  await takes(trucker, phone!)
  if (others) await takes(colleague, others)
}

/** Two drivers exchange their phones, as a team does when it changes seats. */
async function swaps(trucker: Trucker, { truckers }: Fleet): Promise<void> {
  const colleague = trucker.random.oneOf(truckers.filter((other) => other !== trucker))
  const [phone, others] = [trucker.phone, colleague.phone]
  if (!phone || !others) return
  await signsOut(trucker)
  await signsOut(colleague)
  await takes(trucker, others)
  await takes(colleague, phone)
}

async function losesPhone(trucker: Trucker, fleet: Fleet): Promise<void> {
  await loses(fleet, trucker)
  fleet.phones.push(newPhone(String.fromCharCode(fleet.lastName.charCodeAt(0) + 1)))
  fleet.lastName = fleet.phones.at(-1)!.name
}

/** The driver takes another truck, and begins his next duty in it. */
async function takesOtherTruck(trucker: Trucker): Promise<void> {
  const { random, duty } = trucker
  const truck = random.oneOf([41, 42, 43])
  await takesTruck(trucker, truck)
  await goes(trucker, random.oneOf(UNDRIVEN.filter((other) => other !== duty)))
  await beginsInTruck(trucker, truck)
}

async function clocksAreWrong({ random }: Trucker, { truckers }: Fleet): Promise<void> {
  for (const trucker of truckers) if (trucker.phone) await comesToRest(trucker)
  await clockLeaps(truckers, random)
}

/** The driver certifies yesterday or the day before. */
export async function signsDay(
  trucker: Trucker,
  day = dayDelta(todayMidnight(), -1 - trucker.random.below(2)),
): Promise<void> {
  if (trucker.signed.has(day) || trucker.phone?.zone !== CENTRAL) return
  note(trucker, `signs ${timeText(day)}`)
  void trucker.app.lockElog(day).then((outcome) => note(trucker, `hears of his signature: ${outcome}`))
  await trucker.time.passes(SECOND)
  await findsAppAlive(trucker)
  const rows = await trucker.app.readDay(day)
  if (!rows.some(({ status }) => status === CERTIFIED)) return
  trucker.signed.set(day, runsOf(rows))
  tellSignature(trucker, await throughTheNight(trucker, rows))
}

/** The last duty of a day may go on behind midnight. It gets its true end here. */
async function throughTheNight({ app }: Trucker, rows: Span[]): Promise<Span[]> {
  const duties = rows.filter(isDuty)
  const last = duties.at(-1)
  if (!last) return duties
  const later = await app.readDay(last.endtime, { lastDay: todayMidnight() })
  const ends = later.filter(isDuty).find(({ status }) => status !== last.status)?.starttime ?? Date.now()
  return [...duties.slice(0, -1), { ...last, endtime: ends }]
}

/** The office changes a duty that has ended, or writes a note to it. */
export function officeEdits(trucker: Trucker): void {
  const { random } = trucker
  const day = dayDelta(todayMidnight(), -random.below(3))
  const rows = serverDay(trucker, day).filter((row) => isDuty(row) && row.endtime > row.starttime)
  // A past day's last duty may still go on, on a phone without a network.
  const ended = day < todayMidnight() || random.chance(30) ? rows : rows.slice(0, -1)
  if (ended.length === 0) return
  if (random.chance(30)) officeNotes(trucker, random.oneOf(ended))
  else officeChanges(trucker, random.oneOf(ended), random.oneOf(UNDRIVEN))
}

const SEEN = 'Seen by the office'

/** The office writes a note to a duty. That says nothing about the duty itself. */
export function officeNotes(trucker: Trucker, duty: Span): void {
  const { status, starttime, endtime } = duty
  note(trucker, `has a note of the office's on ${DUTY_NAMES[status]} since ${timeText(starttime)}`)
  officeWrites(trucker, duty, { REASON: SEEN })
  takesBack(trucker, starttime, endtime, ['note', "office's note"])
  const isIn = (rows: LogEntry[]) => dutyAt(rows, starttime)?.reason.includes(SEEN) ?? false
  trucker.sayings.push({ kind: "office's note", at: starttime, duty: status as Duty, isIn })
}

/** The office changes a duty. Driving that it has never seen stays. If the driver signs the day before, that says nothing against it. */
export function officeChanges(trucker: Trucker, told: Span, duty: Duty): void {
  const { diary } = trucker
  const { status, starttime, endtime } = told
  note(
    trucker,
    `has ${DUTY_NAMES[duty]} from the office for ${DUTY_NAMES[status]} ${timeText(starttime)}-${timeText(endtime)}`,
  )
  officeWrites(trucker, told, { DUTYSTATUS: duty })
  standsUnder(trucker, starttime, endtime, duty)
  takesBack(trucker, starttime, endtime, [LONG_SLEEP])
  trucker.unheard = trucker.unheard.flatMap((gap) =>
    [
      { ...gap, until: Math.min(gap.until, starttime) },
      { ...gap, from: Math.max(gap.from, endtime) },
    ].filter(({ from, until }) => from < until),
  )
  diary.amend(starttime, endtime, (duties) =>
    status !== DRIVING && duties?.every((done) => done === DRIVING) ? duties : [duty],
  )
}

function officeWrites(trucker: Trucker, { starttime, endtime }: Span, change: Partial<LogRow>): void {
  const { carrier, driver, signed, changedLater, toldUntil } = trucker
  carrier.officeEdits(driver.id, starttime, change)
  const day = dayDelta(starttime, 0)
  if (signed.has(day)) changedLater.add(day)
  // The office changes only what the carrier has. So the log keeps this time, even if the driver's phone dies now.
  trucker.toldUntil = Math.max(toldUntil, Math.min(endtime, roundLastMin(Date.now())))
}

async function signsWhileOfficeEdits(trucker: Trucker): Promise<void> {
  const isFirst = trucker.random.chance(50)
  if (isFirst) officeEdits(trucker)
  await signsDay(trucker)
  await trucker.time.passes(trucker.random.below(20 * SECOND))
  if (!isFirst) officeEdits(trucker)
}

/** Minutes, or hours in which the phones sleep. */
export const someTime = (random: Random) => random.below(random.oneOf([20 * MINUTE, 90 * MINUTE, 9 * HOUR]))

export const isInRightZone = (trucker: Trucker) =>
  trucker.phone?.zone === CENTRAL && isSignedInOn(trucker, trucker.phone)
