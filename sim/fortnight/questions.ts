// Nobody is asked a question that has no reason.
import { HOUR, MINUTE } from '../../src/core/text/units.ts'
import { roundLastMin } from '../../src/core/time/clock.ts'
import { beginText } from '../../src/core/time/dateTexts.ts'
import { type Duty, ON_DUTY } from '../../src/records/log/elogRow.ts'
import { timeText } from '../weeks/week.ts'
import type { Case } from './case.ts'
import { drivesOf, type Question, silenceAsked } from './diary.ts'
import { HEARD_WITHIN, isOfTeam, isSleptThrough, mayTell, type Span, seenAt, shared } from './dueLog.ts'
import { limit } from './limits.ts'
import { READS_WITHIN } from './phones.ts'
import type { Person, World } from './world.ts'

const UNTOLD = 'LOG IS NOT UP TO DATE'
const BUTTONS = ['Off Duty', 'Sleeper', 'Driving', 'On Duty']

const questionsOf = ({ world, person }: Case) =>
  world.diary.questions.filter(({ who }) => who === person.name)

/** What he has answered when he was asked about a silence of his phone. */
export const answersOf = limit('one answer', (read: Case): (Span & { duty: Duty })[] =>
  questionsOf(read)
    .filter(({ title }) => title === UNTOLD)
    .flatMap((question) => {
      const silence = silenceAsked(read.world.diary, read.person.name, question)
      const duty = BUTTONS.indexOf(question.answer) as Duty
      return silence ? [{ duty, from: roundLastMin(silence.from), to: question.at }] : []
    }),
)

/** He has answered on his next phone what he did since then. */
export const isOfNewPhone = limit('place of an entry', (read: Case, since: number) =>
  questionsOf(read).some(
    ({ title, text, at }) =>
      title === UNTOLD &&
      text.includes(`from ${beginText(since, at)} `) &&
      read.world.diary.handovers.some(({ who, to }) => who === read.person.name && to < at && since < to),
  ),
)

const REMEMBERS = limit('unheard drive', ['IOSiX'])

const MAY_BE_READ = limit('second phone', isOfTeam)

const KNOWS_WORK_FOR = limit('long absence', HOUR)

const ASKS_IF_MOVED = limit('unheard drive', true)

const isAskedOnRide = limit('ride at work', ({ world: { diary }, person: { name } }: Case, silence: Span) =>
  diary.drives.some(
    (ride) =>
      ride.riders.includes(name) && !ride.vehicle.startsWith('Truck') && shared(ride, silence) > MINUTE,
  ),
)

const asksNextPhone = limit(
  'lost phone',
  ({ world: { diary }, person: { name } }: Case, { at }: Question) => {
    const since = diary.boardings.find(({ who, vehicle }) => who === name && vehicle.startsWith('Truck'))?.at
    const hasMoved = diary.drives.some(({ from }) => since && since < from && from < at)
    return (
      hasMoved && diary.handovers.some(({ who, from, to }) => who === name && from < at && at < to + MINUTE)
    )
  },
)

const HOLDS_IT_ALONE = limit('second phone', true)

const isFirst = (read: Case, question: Question) =>
  questionsOf(read).find(({ title, on }) => title === question.title && on === question.on) === question

const hasEntered = ({ person }: Case, { at }: Question) =>
  [...person.entries].some((entry) => entry.at <= at && at < entry.at + 2 * MINUTE)

const hasCertified = ({ world: { diary }, person: { name } }: Case) =>
  diary.certified.some(({ who }) => who === name)

const isFull = (read: Case, question: Question) =>
  hasEntered(read, question) ||
  read.world.diary.full.some(
    ({ who, from, to }) => who === read.person.name && from <= question.at && question.at < to + MINUTE,
  )

/** He has tapped that himself. */
const isSure = () => true

/** By his log he drives that one. */
const truckNamed = ({ diary, vehicles }: World, { name, driver }: Person, at: number) =>
  diary.named.findLast((one) => one.who === name && one.at <= at)?.vehicle ??
  vehicles.find(({ id }) => id === driver.truck)?.name

/** What each question may be asked for, by its title. */
const REASONS: Record<string, (read: Case, question: Question) => boolean> = {
  [UNTOLD](read, question) {
    const { world, person, dues } = read
    if (asksNextPhone(read, question)) return true
    const silence = silenceAsked(read.world.diary, read.person.name, question)
    if (!silence) return false
    const drove = drivesOf(world.diary, person.name).some((drive) => shared(drive, silence) > MINUTE)
    const didRest = mayTell(dues, roundLastMin(silence.from)).every((duty) => duty < 2)
    const truck = world.diary.boardings.findLast(({ who, at }) => who === person.name && at < silence.to)
    // His co-driver has driven him, or somebody has moved his truck.
    const hasMoved = world.diary.drives.some(
      ({ who, riders, vehicle, from, to }) =>
        who !== person.name &&
        (riders.includes(person.name) || vehicle === truck?.vehicle) &&
        shared({ from, to }, silence) > MINUTE,
    )
    const isAskedAtWork = (ASKS_IF_MOVED && hasMoved) || silence.to - silence.from > KNOWS_WORK_FOR
    const isRemembered = REMEMBERS.includes(world.make) && !MAY_BE_READ(person)
    return (
      (drove && !isRemembered) ||
      (!didRest && (isAskedAtWork || (!isRemembered && isAskedOnRide(read, silence))))
    )
  },
  /** By his log he rested, and his phone slept or the device was silent. */
  'DID YOU DRIVE?': ({ world: { diary }, person: { name } }, { at }) =>
    drivesOf(diary, name).some(
      (drive) =>
        drive.from < at &&
        (isSleptThrough(diary, name, drive) ||
          diary.mute.some((mute) => mute.vehicle === drive.vehicle && shared(mute, drive) > 0)),
    ),
  /** By his log he was at work, and his phone rode in another car, in his colleague's truck, or in one that he hadn't named. */
  'MOTION DETECTED': ({ world, person, dues }, { at }) =>
    world.diary.drives.some(
      ({ who, vehicle, riders, from }) =>
        riders.includes(person.name) &&
        (!vehicle.startsWith('Truck') ||
          (who === person.name ? vehicle !== truckNamed(world, person, from) : !isOfTeam(person))) &&
        from < at &&
        mayTell(dues, roundLastMin(from)).includes(ON_DUTY),
    ),
  /** He has answered that he drove one. */
  'Choose a Tractor': ({ world, person }, { at }) =>
    world.diary.questions.some(
      (asked) =>
        asked.who === person.name &&
        asked.title === 'MOTION DETECTED' &&
        asked.answer === 'Yes' &&
        asked.at < at &&
        at <= asked.at + MINUTE,
    ),
  /** His truck stands elsewhere, its device is silent, or his colleague's phone holds it. */
  'ENGINE CONNECTOR': ({ world, person }, { at }) =>
    (isOfTeam(person) && HOLDS_IT_ALONE) ||
    world.diary.mute.some(({ from, to }) => from <= at && at < to + MINUTE) ||
    !world.diary.drives
      .findLast(({ riders, from }) => riders.includes(person.name) && from < at)
      ?.vehicle.startsWith('Truck'),
  /** He sits in that truck, and hasn't named it. He may have sat in it until he read the question. */
  'ASSIGN TRACTOR'({ world: { diary }, person }, { at, text }) {
    const seatAt = (then: number) =>
      diary.boardings.findLast((one) => one.who === person.name && one.at <= then)?.vehicle ?? '-'
    return [at - READS_WITHIN, at].some((then) => text.includes(seatAt(then)))
  },
  /** The carrier has it asked, and he sits in the other one. */
  'CHANGE TRACTOR?': ({ person }, { text }) => text.endsWith(person.vehicle!.name),
  'WRONG DATE OR TIME': ({ world: { diary }, person }, { at }) =>
    diary.leaps.some(
      (leap) =>
        // A clock that is set back may show a time at which the phone had slept.
        [leap, seenAt(diary, person.name, leap)].some((seen) => Math.abs(at - seen) < 10 * MINUTE) ||
        // A phone that he had left hears of it late.
        (person.left.length > 0 && leap < at),
    ),
  /** Neither the carrier's list nor an engine has told the VIN of the truck that he has named. */
  'MISSING DATA': ({ world }) => world.carrier.holdings.assets.every(({ VIN }) => !VIN),
  /** A full phone couldn't store it, or no network takes it. */
  ...{ 'SIGNATURE PROBLEM': hasEntered, 'NOT STORED': isFull, 'NOT STORED YET': isFull },
  'NO INTERNET': hasEntered,
  /** What a full phone has refused waits on its page. */
  'NOT SAVED': ({ person }, { at }) =>
    [...person.entries].some((entry) => entry.outcome === 'refused' && entry.at < at),
  ...{ 'ACCEPT LOG CHANGES': isSure, 'REJECT LOG CHANGES': isSure, 'ADD DRIVE TIME': isSure },
  /** The carrier doesn't answer, or another truck drove then. */
  ...{ 'LOG SNAPSHOT': isSure, 'UNIDENTIFIED DRIVING': isSure },
  ...{ 'LOG CERTIFIED': hasCertified, 'LOG IS CERTIFIED': hasCertified, 'LOG IS LOCKED': hasCertified },
  /** Nobody edits what a device has recorded. */
  'INVALID DUTY': ({ world, person }) => drivesOf(world.diary, person.name).length > 0,
  /** His office has changed that day, too, and his phone hears of it only now. */
  'Missing Certifications': ({ world, person }) =>
    world.diary.certified.some(({ who, isOutdated }) => who === person.name && isOutdated),
  '!!! DEVICE CHANGED !!!': ({ person }) => person.left.length > 0,
  /** Only a team is asked who drives. Who drove, only if the co-driver's phone was awake, and has recorded that drive, too. */
  'DRIVER SELECTION': ({ world: { diary, people }, person }, { at, text }) => {
    const drive = diary.drives.findLast(({ riders, from }) => riders.includes(person.name) && from < at)
    const isHers = (one: Person) => one !== person && drive && !isSleptThrough(diary, one.name, drive)
    return isOfTeam(person) && (!text.endsWith('Did you drive?') || people.some(isHers))
  },
  /** He drives, or his phone hasn't heard yet that his colleague does. */
  'VEHICLE IN MOTION': ({ world, person: { name } }, { at }) =>
    world.diary.drives.some(
      ({ who, riders, from, to }) =>
        riders.includes(name) && from <= at && at < (who === name ? to : from + HEARD_WITHIN),
    ),
  /** Several trucks stand in the yard. Each phone asks once. */
  'Choose the OBD Device that is plugged in to your vehicle.': isFirst,
}

export function needlessQuestions(read: Case): string[] {
  return questionsOf(read)
    .filter((question) => !REASONS[question.title.trim()]?.(read, question))
    .map(({ at, title, text }) => `${timeText(at)} asks without a reason: ${title} ${text}`)
}
