// What a fleet's logs must hold when all have caught up.
import { HOUR, MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../src/core/time/clock.ts'
import { BY_OFFICE, CERTIFIED, DRIVING, type Duty, SLEEPER } from '../../src/records/log/elogRow.ts'
import { holeIn, isDuty, rowsText, type Span, serverDay } from '../weeks/audit.ts'
import { catchUp } from '../weeks/phoneInCab.ts'
import { timeText } from '../weeks/week.ts'
import type { Fault, Trucker } from './fleet.ts'
import { faultOfEntry } from './papers.ts'
import { besideDuties, faultsOfSayings, heldBy, toldOfDay } from './sayings.ts'

const NAMES = ['off', 'sleep', 'drive', 'on']
const isRest = (duty: number) => duty <= SLEEPER

/** The duties of a day, however many rows tell them: "off 0:00-7:01, on 7:01-10:02". */
export function runsOf(rows: Span[]): string {
  const runs: Span[] = []
  for (const row of rows.filter(isDuty)) {
    const last = runs.at(-1)
    if (last?.status === row.status && last.endtime === row.starttime) last.endtime = row.endtime
    else runs.push({ ...row })
  }
  return runs
    .map(({ status, starttime, endtime }) => `${NAMES[status]} ${clock(starttime)}-${clock(endtime)}`)
    .join(', ')
}

const clock = (time: number) => timeText(time).split(' ')[1].slice(0, 5)

const eventsOf = (rows: Span[]) =>
  rows
    .filter((row) => !isDuty(row))
    .map(({ status, starttime }) => (status === CERTIFIED ? 'certified' : `${status} at ${clock(starttime)}`))
    .join(', ')

const textOf = (duties?: Duty[]) => [...new Set(duties)].map((duty) => NAMES[duty]).join('/') || '?'

function diaryOf({ diary }: Trucker, day: number): string {
  const end = Math.min(dayDelta(day, 1), Date.now())
  const runs: { text: string; from: number }[] = []
  for (let minute = day; minute < end; minute += MINUTE) {
    const text = textOf(diary.dutiesAt(minute))
    if (runs.at(-1)?.text !== text) runs.push({ text, from: minute })
  }
  return runs
    .map(({ text, from }, place) => `${text} ${clock(from)}-${clock(runs[place + 1]?.from ?? end)}`)
    .join(', ')
}

function kindOf(done: Duty[], told: number): string {
  if (told === DRIVING) return 'driving that nobody did'
  if (done.every((duty) => duty === DRIVING)) return 'driving lost'
  if (done.every(isRest)) return isRest(told) ? 'another rest' : 'rest became work'
  return isRest(told) ? 'work became rest' : 'another work'
}

export function untruthIn(rows: Span[], { diary, name }: Trucker): Fault | undefined {
  for (const { status, starttime, endtime } of rows.filter(isDuty)) {
    for (let minute = starttime; minute < endtime; minute += MINUTE) {
      const done = diary.dutiesAt(minute)
      if (!done || done.includes(status as Duty)) continue
      return {
        kind: kindOf(done, status),
        text: `${name} at ${timeText(minute)}: ${textOf(done)} is told as ${NAMES[status]}`,
      }
    }
  }
  return undefined
}

/**
 * Whether a signed day may wait to be signed again. A new phone can't know whether the driver signed before the office changed the day, or
 * after. In Eastern time, the hour before midnight belongs to the day, too.
 */
const mayWait = ({ carrier, driver, changedLater }: Trucker, day: number) =>
  changedLater.has(day) ||
  carrier.holdings.logs[driver.id].some(
    (row) => row.EVENT_STATUS === BY_OFFICE && row.STARTTIME < day && day - HOUR < row.ENDTIME,
  )

export const isToldUnsigned = ({ story, name }: Trucker) =>
  story.some((line) => line.endsWith(`${name} is told: Missing Certifications`))

function signatureFault(rows: Span[], day: number, trucker: Trucker): Fault | undefined {
  const { signed, name } = trucker
  const duties = signed.get(day)
  if (duties === undefined) return undefined
  const isSigned = rows.some(({ status }) => status === CERTIFIED)
  if (!isSigned && mayWait(trucker, day)) return undefined
  const isSame = duties === runsOf(rows)
  if (!isSame && !isSigned && duties && !isToldUnsigned(trucker))
    return {
      kind: 'not told that a signed day has changed',
      text: `${name} signed ${timeText(day)} as ${duties}`,
    }
  if (isSame === isSigned) return undefined
  const kind = isSigned ? 'signature under other duties' : 'signature lost'
  return { kind, text: `${name} signed ${timeText(day)} as ${duties}` }
}

const orNone = (text: string | undefined, kind: string): Fault | undefined =>
  text === undefined ? undefined : { kind, text }

function sideBySide(trucker: Trucker, day: number, rows: Span[], held: Span[]): string {
  const tellers = [
    ['diary', diaryOf(trucker, day)],
    [`phone ${trucker.phone?.name}`, `${runsOf(rows)}; ${eventsOf(rows)}`],
    ['carrier', `${runsOf(held)}; ${eventsOf(held)}`],
  ]
  return tellers.map(([who, tells]) => `\n    ${who.padEnd(10)} ${tells}`).join('')
}

async function differenceBeside(trucker: Trucker, day: number): Promise<Fault | undefined> {
  const slots = trucker.carrier.holdings.dropsClaims ? 12 : undefined
  const [told, held] = [await toldOfDay(trucker, day), heldBy(trucker)].map((rows) =>
    besideDuties(
      rows
        .filter(({ starttime }) => dayDelta(starttime, 0) === day)
        .map((row) => ({ ...row, authority: row.authority.split('|').slice(0, slots).join('|') })),
    ),
  )
  const line = told.findIndex((text, place) => text !== held[place])
  if (line < 0) return undefined
  return {
    kind: 'phone and carrier differ beside the duties',
    text: `${trucker.name}, ${timeText(day)}\n    phone   ${told[line]}\n    carrier ${held[line]}`,
  }
}

/** What is wrong with the log of a driver whose phone has sent everything. */
export async function faultsOf(trucker: Trucker, since: number): Promise<Fault[]> {
  await catchUp(trucker)
  const faults = [...trucker.faults]
  for (let day = since; day <= todayMidnight(); day = dayDelta(day, 1)) {
    const rows = await trucker.app.readDay(day)
    const held = serverDay(trucker, day)
    const found = [
      untruthIn(rows, trucker),
      orNone(holeIn(rows.filter(isDuty), day), 'hole or overlap'),
      rowsText(rows) === rowsText(held)
        ? undefined
        : { kind: 'phone and carrier differ', text: `${trucker.name}, ${timeText(day)}` },
      await differenceBeside(trucker, day),
      signatureFault(rows, day, trucker),
    ].filter((fault) => fault !== undefined)
    if (found.length > 0) {
      const lines = sideBySide(trucker, day, rows, held)
      faults.push(...found.map(({ kind, text }) => ({ kind, text: text + lines })))
    }
  }
  faults.push(...(await faultsOfSayings(trucker, since)))
  return [...faults, ...trucker.entries.flatMap((entry) => faultOfEntry(trucker, entry) ?? [])]
}

/** The phone sends and fetches the log once more. That must change nothing. */
export async function faultsOfRest(trucker: Trucker, since: number): Promise<Fault[]> {
  const { app, time, carrier, driver, name } = trucker
  // Midnight may come during the synchronisation.
  const today = todayMidnight()
  const state = async () => {
    const days = await app.readDay(since, { lastDay: today })
    const past = ({ starttime }: Span) => starttime < today
    const held = carrier.holdings.logs[driver.id].filter(({ STARTTIME }) => STARTTIME < today)
    return `${rowsText(days.filter(past))}\n${held.map((row) => `${row.DUTYSTATUS} ${row.STARTTIME}`).sort()}`
  }
  const before = await state()
  const { downloadLog } = await app.hands()
  await app.queueAgain(since, todayMidnight())
  void app.uploadELD('once more')
  await time.passes(30 * SECOND)
  void downloadLog()
  await time.passes(30 * SECOND)
  return (await state()) === before ? [] : [{ kind: 'does not come to rest', text: name }]
}
