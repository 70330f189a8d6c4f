// What a driver adds to duties and violations that his log has already.
import { HOUR, MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayDelta, roundLastMin, todayMidnight } from '../../src/core/time/clock.ts'
import { AS_WAITING } from '../../src/records/log/duty.ts'
import {
  type Duty,
  HOURS_DEFERRED,
  OFF_DUTY,
  ON_DUTY,
  PERSONAL_CONVEYANCE,
  US_VIOLATION,
  YARD_MOVE,
} from '../../src/records/log/elogRow.ts'
import { isDuty } from '../weeks/audit.ts'
import { minuteAfter, note } from '../weeks/week.ts'
import type { LogEntry, Trucker } from './fleet.ts'
import { CENTRAL } from './phones.ts'
import { dutyAt, hasSaid, lastsAt, says, takesBack, toldOfDay } from './sayings.ts'

/** The places of these claims in a row's `authority`. */
const WAITING = 3
const SIXTEEN_HOURS = 4
const hasSlot = (row: LogEntry | undefined, slot: number, letter: string) =>
  row?.authority.split('|')[slot] === letter

const WORK = { status: ON_DUTY, city: 'Joplin', state: 'MO', manualEdit: true } as const

/** The driver says that he waited at an oil field during a part of his work. */
export function waits(trucker: Trucker, starttime: number, endtime: number): Promise<boolean> {
  takesBack(trucker, starttime, endtime)
  const at = starttime + MINUTE
  const isIn = (rows: LogEntry[]) => hasSlot(dutyAt(rows, at), WAITING, 'W')
  return says(trucker, { kind: 'waiting time', at, isOfDuty: true, isIn }, ({ layDutyOver }) =>
    layDutyOver({ ...WORK, starttime, endtime, countsAs: AS_WAITING }, { once: true }),
  )
}

/** The driver says that he worked in Tulsa, and not where his phone had him. */
export function correctsPlace(trucker: Trucker, starttime: number, endtime: number): Promise<boolean> {
  const isIn = (rows: LogEntry[]) => dutyAt(rows, starttime)?.city === 'Tulsa'
  return says(trucker, { kind: 'place', at: starttime, isIn }, ({ layDutyOver }) =>
    layDutyOver({ ...WORK, starttime, endtime, city: 'Tulsa', state: 'OK' }, { once: true }),
  )
}

/** The driver says that he moved the truck in a yard then, or that he did not (`did`). */
export function movesInYard(
  trucker: Trucker,
  starttime: number,
  endtime: number,
  did = true,
): Promise<boolean> {
  takesBack(trucker, starttime, endtime)
  const at = starttime + MINUTE
  const isMove = (row: LogEntry) => row.status === YARD_MOVE && lastsAt(at)(row)
  const isIn = (rows: LogEntry[]) => rows.some(isMove) === did
  const kind = did ? 'yard move' : 'end of a yard move'
  return says(trucker, { kind, at, isOfDuty: true, isIn }, ({ layDutyOver }) =>
    layDutyOver({ ...WORK, starttime, endtime, moveType: did ? 1 : 0 }, { once: true }),
  )
}

export function claimsSixteenHours(trucker: Trucker, at: number): Promise<boolean> {
  const isIn = (rows: LogEntry[]) => hasSlot(dutyAt(rows, at), SIXTEEN_HOURS, 'S')
  return says(trucker, { kind: '16-hour exception', at, isIn }, ({ setShortHaul16 }) => setShortHaul16('S'))
}

/** The driver leaves an hour of this day's rest to the next day. */
export function defersHour(trucker: Trucker, day: number): Promise<boolean> {
  const kind = 'deferred hour'
  // A deferral spans two days, so a new one can replace those of the days around it.
  takesBack(trucker, dayDelta(day, -2), dayDelta(day, 3), [kind])
  const isIn = (rows: LogEntry[]) =>
    rows.some(({ status, starttime }) => status === HOURS_DEFERRED + 1 && dayDelta(starttime, 0) === day)
  return says(trucker, { kind, at: day, duty: undefined, isIn }, ({ deferOffDuty }) => deferOffDuty(day, 1))
}

export async function entersOdometer(trucker: Trucker, at: number, miles: number): Promise<boolean> {
  const row = dutyAt(await toldOfDay(trucker, at), at)
  if (!row) return false
  const { status, starttime, odometer, assetid } = row
  takesBack(trucker, starttime, starttime + MINUTE, ['odometer'])
  const isIn = (rows: LogEntry[]) => Math.round(dutyAt(rows, starttime)?.odometer ?? 0) === miles
  return says(trucker, { kind: 'odometer', at: starttime, isIn }, async ({ openDutyOdometer }) => {
    const duty = { day: dayDelta(at, 0), startTime: starttime, status: status as Duty, odometer, assetid }
    const { dashBoardOdometer, saveDutyOdometer } = openDutyOdometer(duty)
    dashBoardOdometer.value = miles
    await saveDutyOdometer()
  })
}

/** The driver adds a note to a duty, behind the text that stands there. */
export async function writesNote(trucker: Trucker, at: number, text: string): Promise<boolean> {
  const row = dutyAt(await toldOfDay(trucker, at), at)
  if (!row) return false
  const { starttime } = row
  const isIn = (rows: LogEntry[]) => dutyAt(rows, starttime)?.reason.includes(text) ?? false
  return says(trucker, { kind: 'note', at: starttime, isIn }, async ({ eLogData, openNote }) => {
    const item = eLogData.items.find(({ startTime }) => startTime === starttime)
    if (!item) return
    const { draft, saveReason } = openNote(item)
    draft.reason = `${draft.reason} ${text}`.trim()
    await saveReason()
  })
}

/** The driver explains the day's first violation. If another phone's log has no violation there, the text may be missing. */
export async function explainsViolation(trucker: Trucker, day: number, text: string): Promise<boolean> {
  const isViolation = ({ status }: LogEntry) => status === US_VIOLATION
  const start = (await toldOfDay(trucker, day)).find(isViolation)?.starttime
  if (!start) return false
  const kind = 'explanation of a violation'
  takesBack(trucker, start, start + MINUTE, [kind])
  const isIn = (rows: LogEntry[]) =>
    rows.every((row) => !isViolation(row) || row.starttime !== start || row.reason.includes(text))
  return says(trucker, { kind, at: start, isIn }, async ({ eLogData, openNote }) => {
    const violation = eLogData.violations.find(({ startViolation }) => startViolation === start)
    if (!violation) return
    const { draft, saveReason } = openNote(violation)
    draft.reason = text
    await saveReason()
  })
}

/** The driver makes a yard move or uses the truck in personal conveyance, for some minutes. */
export async function movesSpecially(trucker: Trucker): Promise<void> {
  const { app, duty, time } = trucker
  if (duty !== OFF_DUTY && duty !== ON_DUTY) return
  const [move, status, kind] =
    duty === ON_DUTY
      ? ([1, YARD_MOVE, 'yard move'] as const)
      : ([2, PERSONAL_CONVEYANCE, 'conveyance'] as const)
  const at = minuteAfter(Date.now()) + MINUTE
  note(trucker, `begins a ${kind}`)
  void app.become({ move })
  await time.passes(5 * MINUTE)
  note(trucker, `ends his ${kind}`)
  void app.become({ move: 0 })
  await time.passes(MINUTE)
  const isIn = (rows: LogEntry[]) => rows.some((row) => row.status === status && lastsAt(at)(row))
  await hasSaid(trucker, { kind, at, isOfDuty: true, isIn })
}

export async function takesTruck(trucker: Trucker, truck: number): Promise<void> {
  const { app, time } = trucker
  note(trucker, `takes truck ${truck}`)
  const { takeTruck } = await app.hands()
  takeTruck(truck)
  void app.saveRouteDetails()
  await time.passes(5 * SECOND)
}

/** The driver's present duty must name this truck. */
export function beginsInTruck(trucker: Trucker, truck: number): Promise<boolean> {
  const at = roundLastMin(Date.now())
  return hasSaid(trucker, { kind: 'truck', at, isIn: (rows) => dutyAt(rows, at)?.assetid === truck })
}

type Addition = (trucker: Trucker, duty: LogEntry, number: number) => Promise<boolean>

const TO_WORK: Addition[] = [
  (trucker, { starttime }) => waits(trucker, starttime + 5 * MINUTE, starttime + 25 * MINUTE),
  (trucker, { starttime }) => movesInYard(trucker, starttime + 5 * MINUTE, starttime + 25 * MINUTE),
  (trucker, { starttime }) => movesInYard(trucker, starttime + 5 * MINUTE, starttime + 25 * MINUTE, false),
]
const TO_ANY: Addition[] = [
  (trucker, { starttime }) => claimsSixteenHours(trucker, starttime + MINUTE),
  (trucker, { starttime }) => defersHour(trucker, dayDelta(starttime, 0)),
  (trucker, { starttime }, number) => writesNote(trucker, starttime, `Gate ${number}`),
  (trucker, { starttime }, number) => explainsViolation(trucker, dayDelta(starttime, 0), `Queue ${number}`),
]

/**
 * These belong to a duty that begins on its day. Of a duty that only midnight has cut, the second part loses its odometer when another home
 * terminal's midnight cuts it elsewhere.
 */
const TO_BEGUN: Addition[] = [
  (trucker, { starttime }, number) => entersOdometer(trucker, starttime, 100_000 + number),
]

/**
 * The driver adds something to a duty of the last two days that is over. Not to one that his phone joins to the duty before it, and to work
 * only if he really worked.
 */
export async function addsSomething(trucker: Trucker): Promise<void> {
  const { app, phone, random, signed, diary } = trucker
  const day = dayDelta(todayMidnight(), -random.below(2))
  if (app.life.isDoomed() || phone?.zone !== CENTRAL || signed.has(day)) return
  const duties = (await toldOfDay(trucker, day)).filter(isDuty)
  const isFit = ({ starttime, endtime, status }: LogEntry, place: number) =>
    endtime - starttime > HOUR / 2 &&
    endtime < roundLastMin(Date.now()) &&
    status !== duties[place - 1]?.status
  const hasWorked = ({ starttime }: LogEntry) =>
    diary.dutiesAt(starttime + HOUR / 4)?.includes(ON_DUTY) !== false
  const fit = duties.filter(isFit)
  if (fit.length === 0) return
  const duty = random.oneOf(fit)
  const additions = [
    ...(duty.status === ON_DUTY && hasWorked(duty) ? TO_WORK : []),
    ...TO_ANY,
    ...(duty.starttime > day ? TO_BEGUN : []),
  ]
  await random.oneOf(additions)(trucker, duty, random.below(1000))
}
