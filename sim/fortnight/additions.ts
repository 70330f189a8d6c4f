// What driver and office add to a log beside its duties, in the words of `deeds.ts`. In the end, phone and carrier must both have it.
import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayDelta } from '../../src/core/time/clock.ts'
import { AS_WAITING } from '../../src/records/log/duty.ts'
import { DRIVING, type Duty, HOURS_DEFERRED, ON_DUTY, YARD_MOVE } from '../../src/records/log/elogRow.ts'
import type { LogRow } from '../carrier/logRow.ts'
import { isDuty, serverDay } from '../weeks/audit.ts'
import { timeText } from '../weeks/week.ts'
import type { Case } from './case.ts'
import type { Addition, LogEntry } from './diary.ts'
import { type Span, shared } from './dueLog.ts'
import { timeOf } from './paperwork.ts'
import { onLogPage } from './phones.ts'
import { isAwake, type Person, type World } from './world.ts'

type Hands = Awaited<ReturnType<NonNullable<Person['app']>['hands']>>
type Adds = { isIn: Addition['isIn']; act(hands: Hands, span: Span): unknown }

const WORK = { status: ON_DUTY, city: 'Joplin', state: 'MO', manualEdit: true } as const
const lays =
  (more: object): Adds['act'] =>
  ({ layDutyOver }, { from: starttime, to: endtime }) =>
    layDutyOver({ ...WORK, starttime, endtime, ...more }, { once: true })

/** The place of a claim in a row's `authority`. */
const claims = (slot: number, letter: string) => (rows: LogEntry[]) =>
  rows.some((row) => isDuty(row) && row.authority.split('|')[slot] === letter)
/** A mile or two beside what Truck 118 has near the yard. */
const READ = 256_391
const NOTE = 'Gate 7'
const SEEN = 'Seen by the office'
export const isNoted = (text: string) => (rows: LogEntry[]) =>
  rows.some(({ reason }) => reason.includes(text))

const ADDS: Record<string, Adds> = {
  'waiting time': { isIn: claims(3, 'W'), act: lays({ countsAs: AS_WAITING }) },
  'a yard move': {
    isIn: (rows) => rows.some(({ status }) => status === YARD_MOVE),
    act: lays({ moveType: 1 }),
  },
  'plain work': {
    isIn: (rows) => rows.every(({ status }) => status !== YARD_MOVE),
    act: lays({ moveType: 0 }),
  },
  'another place': {
    isIn: (rows) => rows.some(({ city }) => city === 'Tulsa'),
    act: lays({ city: 'Tulsa', state: 'OK' }),
  },
  /** That his log lacks, and the device's memory tells. */
  'a drive': {
    isIn: (rows) => rows.some(({ status }) => status === DRIVING),
    act: lays({ status: DRIVING, manualEdit: false }),
  },
  '16 hours': { isIn: claims(4, 'S'), act: ({ setShortHaul16 }) => setShortHaul16('S') },
  /** Canada's. It marks the next day, too. */
  'deferred hours': {
    isIn: (rows) => rows.some(({ status }) => status === HOURS_DEFERRED + 2),
    act: ({ deferOffDuty }, { from }) => deferOffDuty(dayDelta(from, 0), 2),
  },
  'the odometer': {
    isIn: (rows) => rows.some(({ odometer }) => Math.round(odometer) === READ),
    async act({ openDutyOdometer, readDay }, { from }) {
      const day = dayDelta(from, 0)
      const rows = (await readDay(day)).filter(isDuty)
      const {
        status,
        starttime: startTime,
        odometer,
        assetid,
      } = rows.findLast((row) => row.starttime <= from)!
      const duty = {
        day,
        startTime,
        status: status as Duty,
        odometer: Number(odometer),
        assetid: Number(assetid),
      }
      const page = openDutyOdometer(duty)
      page.dashBoardOdometer.value = READ
      await page.saveDutyOdometer()
    },
  },
  'a note': {
    isIn: isNoted(NOTE),
    async act({ eLogData, openNote }, { from }) {
      const { draft, saveReason } = openNote(eLogData.items.findLast(({ startTime }) => startTime <= from)!)
      draft.reason = `${draft.reason} ${NOTE}`.trim()
      await saveReason()
    },
  },
  'why he drove so long': {
    isIn: isNoted(NOTE),
    async act({ eLogData, openNote }) {
      const { draft, saveReason } = openNote(eLogData.violations[0])
      draft.reason = NOTE
      await saveReason()
    },
  },
}

async function adds(
  world: World,
  person: Person,
  what: string,
  day: string,
  from: string,
  until = from,
): Promise<void> {
  if (!isAwake(person)) return
  const span = { from: timeOf(day, from), to: timeOf(day, until) }
  const { clock, diary } = world
  const hands = await person.app!.hands()
  const dutyThen = (await hands.readDay(dayDelta(span.from, 0))).findLast(
    (row) => isDuty(row) && row.starttime <= span.from,
  )?.status
  const { isIn, act } = ADDS[what]
  const mayWrite = await onLogPage(world, person, span.from, async () => {
    // The page of a signed day is only to be read.
    if (hands.eLogData.logIsSigned) return false
    void act(hands, span)
    await clock.passes(10 * SECOND)
    return true
  })
  if (!mayWrite) return
  if (what === 'a drive') diary.corrections.push({ who: person.name, duty: DRIVING, ...span })
  else {
    // What he says of the same minutes takes the place of what he has said before.
    const { additions } = diary
    const isReplaced = (one: Addition) => one.who === person.name && shared(one, span) > 0
    additions.splice(0, Infinity, ...additions.filter((one) => !isReplaced(one)))
    additions.push({ who: person.name, what, duty: dutyThen, ...span, isIn })
  }
}

/** The office writes a note to what he did then. */
function isNotedByOffice(
  { carrier, diary }: World,
  { driver, name: who }: Person,
  day: string,
  clock: string,
): void {
  const at = timeOf(day, clock)
  const { starttime, status } = serverDay({ carrier, driver }, dayDelta(at, 0)).find(
    (row) => isDuty(row) && at < row.endtime,
  )!
  carrier.officeEdits(driver.id, starttime, { REASON: SEEN })
  diary.additions.push({
    who,
    what: "the office's note",
    duty: status,
    from: starttime,
    to: starttime,
    isIn: isNoted(SEEN),
  })
}

export const ADDITIONS: Record<string, (world: World, person: Person, ...told: string[]) => unknown> = {
  [`adds (${Object.keys(ADDS).join('|')}) (yesterday|today) at (\\d+:\\d+)(?:-(\\d+:\\d+))?`]: adds,
  'his office notes something (yesterday|today) at (.*)': isNotedByOffice,
}

export const entryOf = (row: LogRow): LogEntry => ({
  ...{ status: row.DUTYSTATUS, starttime: row.STARTTIME, endtime: row.ENDTIME, city: String(row.CITY) },
  ...{ reason: String(row.REASON), authority: String(row.AUTHORITY), odometer: Number(row.ODOMETER) },
})

/** Phone and carrier have all that was added. */
export function lostAdditions({ world, person, readings, duties, others, since }: Case): string[] {
  const atCarrier = [...duties.map(({ row }) => row), ...others].map(entryOf)
  const onPhone = readings.flatMap(({ rows = [] }) => rows as LogEntry[])
  return world.diary.additions
    .filter(({ who, from }) => who === person.name && from >= since)
    .flatMap(({ what, duty, from, to, isIn }) => {
      const at = Math.min(from + MINUTE, Math.max(from, to - MINUTE))
      if (duties.findLast((row) => row.from <= at)?.duty !== duty) return []
      const lacks = (all: LogEntry[]) =>
        !isIn(all.filter(({ starttime, endtime }) => starttime <= at && (at < endtime || starttime === from)))
      const missing = [lacks(onPhone) && 'phone', lacks(atCarrier) && 'carrier'].filter(Boolean)
      return missing.length > 0 ? [`${timeText(from)} lacks ${what} on ${missing.join(' and ')}`] : []
    })
}
