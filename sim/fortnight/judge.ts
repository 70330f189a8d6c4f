// Holds what all are told of a driver's days against the diary. It excuses only what `docs/limits.md` names.

import { DRIVING } from '../../src/records/log/elogRow.ts'
import { lostAdditions } from './additions.ts'
import type { Case } from './case.ts'
import { type Drive, drivesOf, sumOf } from './diary.ts'
import { dueLog, hasNoTruck, shared } from './dueLog.ts'
import {
  changedDays,
  holes,
  placesAndTrucks,
  specialMoves,
  unclaimedDriving,
  violations,
  wrongDuties,
  wrongHours,
} from './duties.ts'
import { engineFaults } from './engines.ts'
import { loadFaults } from './loads.ts'
import { messageFaults } from './messages.ts'
import { dayFigures, milesSince, rowOdometers } from './odometers.ts'
import { PLACES } from './places.ts'
import { answersOf, needlessQuestions } from './questions.ts'
import { readerFaults, readsAll, type Told } from './readers.ts'
import { borderFaults, paperFaults, visitFaults } from './records.ts'
import type { Person, World } from './world.ts'

/** He has his phone in hand, which has told the carrier all that it knows. */
export async function isRead(world: World, person: Person): Promise<void> {
  const { since, faults } = world
  faults.push(...judge(world, person, since, await readsAll(world, person, since)))
}

/** An officer stops him, and his phone has no network: what it tells alone must be true, too. */
export async function isStopped(world: World, person: Person): Promise<void> {
  const { since, faults } = world
  const read = caseOf(world, person, since, await readsAll(world, person, since))
  faults.push(...logFaults(read).map((fault) => `Without a network, ${fault}`))
}

const caseOf = (world: World, person: Person, since: number, told: Told): Case => ({
  ...told,
  ...{ world, person, since },
  ...dueLog(world, person),
})

function judge(world: World, person: Person, since: number, told: Told): string[] {
  const read = caseOf(world, person, since, told)
  const { claimed, unclaimed } = read
  const rows = rowsSince(read)
  return [
    ...logFaults(read),
    ...dayFigures(world, person, claimed, since, unclaimed, rows),
    ...engineFaults(world, person, claimed),
    ...visitFaults(world, person, since),
    ...borderFaults(world, person, since),
    ...paperFaults(world, person),
    ...loadFaults(world, person, since),
    ...messageFaults(world, person),
    ...person.handset.glanceFaults,
  ]
}

const rowsSince = ({ duties, since }: Case) =>
  duties.filter(({ from }) => from >= since).map(({ row }) => row)

/** What his log tells falsely. */
function logFaults(read: Case): string[] {
  const { world, person, claimed: drives, unclaimed: unsaid, unheard, ...told } = read
  const answers = answersOf(read).filter(({ duty }) => duty === DRIVING)
  /** His phone has slept through the whole drive, or the app had ended, and he has said that he drove. */
  const answered = drivesOf(world.diary, person.name).filter(
    (drive) =>
      answers.some((span) => shared(span, drive) > 0) && !drives.some((own) => shared(own, drive) > 0),
  )
  const driven = told.duties.filter(({ duty }) => duty === DRIVING)
  /** Where the log has no driving, a reader may miss its miles, or find them in the next odometer. */
  const claimed = drives.map((drive): Drive & { untold?: number } => {
    const parts = unheard.filter((part) => shared(part, drive) > 0)
    const untold = parts.map(({ from, to, miles: [begin, end] }) => {
      const known = sumOf(driven.map((row) => shared(row, { from, to })))
      return (end - begin) * (1 - known / (to - from))
    })
    return { ...drive, untold: sumOf(untold) }
  })
  const inLog = [...claimed, ...answered].toSorted((one, other) => one.from - other.from)
  const here = world.diary.drives.findLast(({ riders }) => riders.includes(person.name))?.spot ?? PLACES.home
  // An officer's screen tells only the miles of the trucks that he has named.
  const readings = hasNoTruck(world, person)
    ? told.readings.map(({ miles: _, ...reading }) => reading)
    : told.readings
  const last = inLog.at(-1)
  const named = world.diary.named.findLast(
    ({ who, at }) => who === person.name && last && at >= last.to,
  )?.vehicle
  // Which truck he has driven while he slept by his log, only its engine tells.
  const unclaimed = unsaid.findLast(({ to }) => !last || to > last.to)?.vehicle
  const heard = told.readings.some(({ reader, truck }) => reader === 'the file' && truck === unclaimed)
  const next = named ?? (heard ? unclaimed : undefined)
  return [
    ...[
      holes,
      wrongDuties,
      unclaimedDriving,
      specialMoves,
      placesAndTrucks,
      violations,
      wrongHours,
      changedDays,
      needlessQuestions,
      lostAdditions,
    ].flatMap((finds) => finds(read)),
    ...readerFaults(
      { ...told, readings },
      inLog,
      here,
      (row) => milesSince(world, person, row),
      next === last?.vehicle ? undefined : next,
    ),
    ...rowOdometers(world, person, rowsSince(read), unsaid),
  ]
}
