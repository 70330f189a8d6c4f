import { HOUR, MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../src/core/time/clock.ts'
import { DRIVING, OFF_DUTY, ON_DUTY, SLEEPER } from '../../src/records/log/elogRow.ts'
import type { Random } from '../random.ts'
import { isDuty, serverDay } from '../weeks/audit.ts'
import { choose } from '../weeks/happenings.ts'
import { note, timeText } from '../weeks/week.ts'
import { type Fleet, newPhone, type Phone, type Trucker } from './fleet.ts'
import { runsOf } from './judge.ts'
import { fillsIn } from './papers.ts'
import { comesToRest, loses, signsOut, takes } from './phones.ts'

type Happening = (fleet: Fleet, trucker: Trucker, random: Random) => unknown

const UNDRIVEN = [OFF_DUTY, SLEEPER, ON_DUTY] as const

/** With how often each happens to a driver who has a phone in hand. */
const HAPPENINGS: [Happening, number][] = [
  [(_, trucker, random) => goes(trucker, random.oneOf(UNDRIVEN)), 6],
  [(_, trucker, random) => drives(trucker, (3 + random.below(25)) * MINUTE), 4],
  [(fleet, trucker) => fillsIn(fleet, trucker, 'inspection'), 3],
  [(fleet, trucker) => fillsIn(fleet, trucker, 'fuel'), 2],
  [(_, trucker) => losesNetwork(trucker), 3],
  [(_, trucker) => findsNetwork(trucker), 1],
  [takesOther, 4],
  [(_, trucker) => signsOut(trucker), 2],
  [losesPhone, 1],
  [(_, trucker, random) => signsDay(trucker, random), 3],
  [(_, trucker, random) => officeEdits(trucker, random), 3],
]
const LOTS = HAPPENINGS.flatMap(([happening, times]) => Array<Happening>(times).fill(happening))

export async function somethingHappens(fleet: Fleet, random: Random): Promise<void> {
  const trucker = random.oneOf(fleet.truckers)
  trucker.random = random
  if (!trucker.phone) return signsInAgain(fleet, trucker, random)
  await comesToRest(trucker)
  await random.oneOf(LOTS)(fleet, trucker, random)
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

export function losesNetwork(trucker: Trucker): void {
  note(trucker, `has no network on ${trucker.phone?.name}`)
  trucker.app.phone.network.switchTo('none')
}

function findsNetwork(trucker: Trucker): void {
  note(trucker, `has a network on ${trucker.phone?.name}`)
  trucker.app.phone.network.switchTo('4g')
}

/** Nobody has them in hand, and whoever is signed in there works elsewhere now. */
const freePhones = ({ phones, truckers }: Fleet): Phone[] =>
  phones.filter((phone) => truckers.every((trucker) => trucker.phone !== phone))

async function takesOther(fleet: Fleet, trucker: Trucker, random: Random): Promise<void> {
  await takes(trucker, random.oneOf(freePhones(fleet)))
}

export async function signsInAgain(fleet: Fleet, trucker: Trucker, random: Random): Promise<void> {
  const free = freePhones(fleet)
  if (free.length === 0) return
  await takes(trucker, random.oneOf(free))
}

async function losesPhone(fleet: Fleet, trucker: Trucker): Promise<void> {
  await loses(fleet, trucker)
  fleet.phones.push(newPhone(`${fleet.phones.length + 1} new ${timeText(Date.now())}`))
}

/** One of the last days. */
async function signsDay(trucker: Trucker, random: Random): Promise<void> {
  const day = dayDelta(todayMidnight(), -1 - random.below(2))
  if (trucker.signed.has(day)) return
  note(trucker, `signs ${timeText(day)}: ${await trucker.app.lockElog(day)}`)
  trucker.signed.set(day, runsOf(await trucker.app.readDay(day)))
}

/** A duty that has ended, or its note. Driving that the office has never seen stays. */
export function officeEdits(trucker: Trucker, random: Random): void {
  const { carrier, driver, diary } = trucker
  const day = dayDelta(todayMidnight(), -random.below(2))
  const rows = serverDay(trucker, day).filter(isDuty)
  const ended = rows.filter(
    (row, place) => row.endtime > row.starttime && (place < rows.length - 1 || day < todayMidnight()),
  )
  if (ended.length === 0) return
  const { status, starttime, endtime } = random.oneOf(ended)
  if (random.chance(30)) {
    note(trucker, `the office notes something on his duty at ${timeText(starttime)}`)
    carrier.officeEdits(driver.id, starttime, { REASON: 'Seen by the office' })
    return
  }
  const duty = random.oneOf(UNDRIVEN)
  note(trucker, `the office makes ${duty} of his ${status} ${timeText(starttime)}-${timeText(endtime)}`)
  carrier.officeEdits(driver.id, starttime, { DUTYSTATUS: duty })
  diary.amend(starttime, endtime, (duties) =>
    status !== DRIVING && duties?.every((one) => one === DRIVING) ? duties : [duty],
  )
}

/** Minutes, or hours in which the phones sleep. */
export const someTime = (random: Random) => random.below(random.oneOf([20 * MINUTE, 90 * MINUTE, 9 * HOUR]))
