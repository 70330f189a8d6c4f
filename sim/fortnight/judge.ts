// Holds what the app tells against the diary. Each excuse names the README's sentence that allows it.
import { MINUTE } from '../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../src/core/time/clock.ts'
import { DRIVING, type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../../src/records/log/elogRow.ts'
import type { LogRow } from '../carrier/logRow.ts'
import { timeText } from '../weeks/week.ts'
import { inPhone } from './clock.ts'
import { type Drive, drivesOf, sumOf } from './diary.ts'
import { dayFigures, rowOdometers } from './odometers.ts'
import { officerFaults } from './readers.ts'
import { purchaseFaults, visitFaults } from './records.ts'
import type { Person, World } from './world.ts'

type Span = { from: number; to: number }

const shared = (one: Span, other: Span) =>
  Math.max(0, Math.min(one.to, other.to) - Math.max(one.from, other.from))
const minutes = (ms: number) => Math.round(ms / MINUTE)

/** The log keeps whole minutes, and the app needs one to see that the truck drives. */
const SLACK = 2 * MINUTE
/** "It is back to On Duty six minutes after the truck stands." */
const DRIVES_ON = 6 * MINUTE

type Read = {
  world: World
  person: Person
  since: number
  drives: Drive[]
  rows: LogRow[]
  /** The driving that his phone lists as unidentified. */
  listed: Span[]
}

export async function faultsOf(world: World, person: Person, since: number): Promise<string[]> {
  const { clock, carrier, diary } = world
  const app = person.app!
  await clock.goesOn([inPhone(person, () => app.getUnassignedDrivingFromLocal())])
  const rows = carrier.holdings.logs[person.driver.id]
    .filter(({ DUTYSTATUS, STARTTIME }) => DUTYSTATUS <= ON_DUTY && STARTTIME >= since)
    .toSorted((one, other) => one.STARTTIME - other.STARTTIME)
  const listed = app.unassignedDriving.drives.map(({ startTime, endTime }) => ({
    from: startTime,
    to: endTime,
  }))
  const read: Read = { world, person, since, rows, listed, drives: drivesOf(diary, person.name) }
  const days: Parameters<typeof officerFaults>[2] = []
  for (let day = dayDelta(since, 0); day <= todayMidnight(); day = dayDelta(day, 1)) {
    const isOfDay = (at: number) => at >= day && at < dayDelta(day, 1)
    const drives = read.drives.filter(({ from }) => isOfDay(from))
    days.push({ day, drives, rows: read.rows.filter(({ STARTTIME }) => isOfDay(STARTTIME)) })
  }
  let seen: string[] = []
  const reads = async () => {
    seen = await officerFaults(world, person, days.slice(1))
  }
  await clock.goesOn([inPhone(person, reads)])
  return [
    ...seen,
    ...lacksDriving(read),
    ...inventsDriving(read),
    ...forgetsWords(read),
    ...needlessQuestions(read),
    ...rowOdometers(world, person, read.rows),
    ...dayFigures(world, person, read.drives, since),
    ...visitFaults(world, person, read.drives, since),
    ...purchaseFaults(world, person),
  ]
}

const spanOf = ({ STARTTIME, ENDTIME }: LogRow): Span => ({ from: STARTTIME, to: ENDTIME })

/** What he had chosen before that time. */
const wordAt = ({ world, person }: Read, at: number) =>
  world.diary.words.findLast((word) => word.who === person.name && word.at <= at)

const rests = (duty?: Duty) => duty === undefined || duty === OFF_DUTY || duty === SLEEPER

/** Whoever drove has it in his log, or it is listed, or he was asked. */
function lacksDriving(read: Read): string[] {
  const { drives, rows, listed, world, person } = read
  return drives.flatMap((drive) => {
    const driven = rows.filter(({ DUTYSTATUS }) => DUTYSTATUS === DRIVING).map(spanOf)
    const known = sumOf([...driven, ...listed].map((span) => shared(span, drive)))
    const lacks = drive.to - drive.from - known
    const asked = world.diary.questions.some(
      ({ who, title, at }) => who === person.name && title === 'LOG IS NOT UP TO DATE' && at >= drive.from,
    )
    return lacks <= SLACK || asked
      ? []
      : [`${timeText(drive.from)} lacks ${minutes(lacks)} minutes of driving ${drive.vehicle}`]
  })
}

function inventsDriving({ drives, rows }: Read): string[] {
  return rows
    .filter(({ DUTYSTATUS }) => DUTYSTATUS === DRIVING)
    .flatMap((row) => {
      const span = spanOf(row)
      const right = drives.map(({ from, to }) => ({ from, to: to + DRIVES_ON }))
      const wrong = span.to - span.from - sumOf(right.map((drive) => shared(drive, span)))
      return wrong <= SLACK
        ? []
        : [`${timeText(span.from)} tells ${minutes(wrong)} minutes of driving that never was`]
    })
}

/** Between two drives, his last word counts. Who has driven since is On Duty. */
function forgetsWords(read: Read): string[] {
  const { drives, rows, since, world, person } = read
  const words = world.diary.words.filter(({ who }) => who === person.name)
  const turns = [since, ...words.map(({ at }) => at), ...drives.flatMap(({ from, to }) => [from, to])]
  const spans = turns
    .toSorted((one, other) => one - other)
    .map((from, place, all) => ({ from, to: all[place + 1] ?? Date.now() }))
    .filter(({ from, to }) => !drives.some((drive) => shared(drive, { from, to }) > 0))
  return spans.flatMap((span) => {
    const word = wordAt(read, span.from)
    const last = drives.findLast(({ to }) => to <= span.from)
    const hasDriven = last && last.from > (word?.at ?? 0)
    const due = hasDriven && !rests(word?.duty) ? ON_DUTY : (word?.duty ?? OFF_DUTY)
    const from = hasDriven ? Math.max(span.from, last.to + DRIVES_ON) : span.from
    const found = rows.filter(({ DUTYSTATUS }) => DUTYSTATUS !== due)
    const wrong = sumOf(found.map((row) => shared(spanOf(row), { from, to: span.to })))
    return wrong <= SLACK
      ? []
      : [
          `${timeText(from)} has ${minutes(wrong)} minutes of ${found
            .filter((row) => shared(spanOf(row), span) > 0)
            .map(({ DUTYSTATUS }) => DUTYSTATUS)}, not ${due}`,
        ]
  })
}

/** "Where that has none, the driver is asked what he did, if he drove when the page ended, or drives when it opens again." */
function needlessQuestions({ world: { diary, make }, person, drives }: Read): string[] {
  const near = (from: number, to: number) => drives.some((drive) => shared(drive, { from, to }) > 0)
  const silences = diary.silences.filter(({ who }) => who === person.name)
  return diary.questions
    .filter(({ who, title }) => who === person.name && title === 'LOG IS NOT UP TO DATE')
    .filter(({ at }) => {
      const { from = 0, to = 0 } = silences.findLast((silence) => silence.to <= at) ?? {}
      return make === 'IOSiX' || !(near(from - DRIVES_ON, from) || near(to, to + SLACK))
    })
    .map(({ at, text }) => `${timeText(at)} asks without a reason: ${text}`)
}
