// What truck and driver did, minute by minute and apart from the app, and what his log must make of it: recorded driving stands,
// his own word counts until his next one, and a duty that nobody has chosen ends nothing.
import { MINUTE } from '../../src/core/text/units.ts'
import { dayDelta, roundLastMin } from '../../src/core/time/clock.ts'
import { timeOfDay } from '../../src/core/time/dateTexts.ts'
import { isDutyRow, isMoveRow } from '../../src/elog/rows/dayRows.ts'
import {
  DRIVING,
  type Duty,
  type ElogRow,
  OFF_DUTY,
  ON_DUTY,
  SLEEPER,
  YARD_MOVE,
} from '../../src/records/log/elogRow.ts'
import type { UnassignedDrive } from '../../src/records/log/unassignedDriving.ts'

export type Seat = 'wheel' | 'beside' | 'outside'

/** What he last said of himself, and when. `endsDriving`: the truck moved, or had stood for less than six minutes. */
type Word = { duty: Duty; move: boolean; minute: number; endsDriving: boolean }

/** How the truck has moved since his last word. */
type Moved = { seconds: number; until: number }

type Minute = {
  word: Word
  seat: Seat
  slowestKmh: number
  fastestKmh: number
  moved: Moved
  /** Another one drives, and only the carrier tells it. */
  isUntold: boolean
  /** Neither engine nor satellites tell the phone that the truck moves. */
  isBlind: boolean
  /** The app sleeps, or is dead. */
  isUnheard: boolean
  /** For a part of the minute at least it ran. */
  isHeard: boolean
  /** What he has told of it when he was asked afterwards. */
  answer?: Duty
}

export type Truth = ReturnType<typeof openTruth>

export function openTruth() {
  const minutes = new Map<number, Minute>()
  const now = { seat: 'wheel' as Seat, isBlind: false, isWithoutSky: false, isUnheard: false }
  let hasSaidBeside = false
  let moved: Moved = { seconds: 0, until: 0 }
  let word: Word = { duty: OFF_DUTY, move: false, minute: 0, endsDriving: false }
  let diedAt = 0

  const unheard = () => [...minutes].filter(([at, { isUnheard }]) => isUnheard && at >= diedAt)

  return {
    minutes,
    now,
    says(duty: Duty, move = false): void {
      const minute = roundLastMin(Date.now())
      const endsDriving = Array.from({ length: 6 }, (_, back) => minutes.get(minute - back * MINUTE)).some(
        (one) => one && one.seat === 'wheel' && one.fastestKmh > 0,
      )
      word = { duty, move, minute, endsDriving }
      moved = { seconds: 0, until: 0 }
      // It may come behind the minute's last second.
      const known = minutes.get(minute)
      if (known) minutes.set(minute, { ...known, word, moved })
    },
    saysSeat(seat: 'wheel' | 'beside'): void {
      hasSaidBeside = seat === 'beside'
    },
    dies(): void {
      diedAt = roundLastMin(Date.now())
      now.isUnheard = true
    },
    /** What he did for most of the time in which the app was dead. */
    didUnheard(): Duty {
      const did = unheard().map(
        ([
          ,
          {
            fastestKmh,
            seat,
            word: { duty },
          },
        ]) => {
          if (seat === 'wheel' && fastestKmh > 0) return DRIVING
          return duty === DRIVING ? ON_DUTY : duty
        },
      )
      const times = (duty: Duty) => did.filter((one) => one === duty).length
      return did.toSorted((one, other) => times(other) - times(one))[0] ?? word.duty
    },
    answers(duty: Duty): void {
      for (const [, minute] of unheard()) minute.answer = duty
    },
    second(at: number, kmh: number): void {
      const minute = roundLastMin(at)
      const known = minutes.get(minute)
      if (kmh > 0) moved = { seconds: moved.seconds + 1, until: at }
      minutes.set(minute, {
        ...known,
        word,
        seat: now.seat,
        isUntold: now.seat === 'beside' && !hasSaidBeside,
        slowestKmh: Math.min(known?.slowestKmh ?? kmh, kmh),
        fastestKmh: Math.max(known?.fastestKmh ?? kmh, kmh),
        moved,
        isBlind: (known?.isBlind ?? false) || now.isBlind,
        isUnheard: (known?.isUnheard ?? false) || now.isUnheard,
        isHeard: (known?.isHeard ?? false) || !now.isUnheard,
      })
    },
  }
}

/** Driving goes on for six minutes after the halt, and by the phone alone that shows late: the way of 90 seconds counts. */
const DRIVES_ON = 8
/** Driving begins by itself within so many minutes. */
const BEGINS_WITHIN = 2
/** The truck has to stand for a minute before his word counts, and devices tell that late. */
const ENDS_WITHIN = 1
/** Who drives on for longer than that wasn't about to park. */
const PARKS_WITHIN = 10 * MINUTE
/** Seconds: who says that he is on duty, and goes on for longer, drives to another place. */
const PULLS_UP_FOR = 60
const SLOW_KMH = 20
const YARD_KMH = 33

const isRest = (duty: Duty) => duty === OFF_DUTY || duty === SLEEPER

/** Of one day's log: what is wrong in it. `drives` are listed as unidentified. */
export function faultsOf(
  { minutes }: Truth,
  day: number,
  rows: ElogRow[],
  drives: UnassignedDrive[],
): string[] {
  const last = (at: number, count: number) =>
    Array.from({ length: count + 1 }, (_, back) => minutes.get(at - back * MINUTE)).filter(
      (one) => one !== undefined,
    )
  const holds = (at: number) => (row: ElogRow) => row.starttime <= at && at < row.endtime
  const isListed = (at: number) => drives.some(({ startTime, endTime }) => startTime <= at && at <= endTime)

  const ofDay = [...minutes].filter(([at]) => dayDelta(at, 0) === day)
  const inLog = spansOf(
    ofDay.flatMap(([at, truth]) => {
      const status = rows.filter(isDutyRow).find(holds(at))?.status as Duty
      const move = rows.filter(isMoveRow).find(holds(at))?.status
      const { word, answer } = truth
      const lately = last(at, BEGINS_WITHIN)
      // A minute belongs to the duty that is chosen in it.
      const isSteady =
        minutes.get(at + MINUTE)?.word === word &&
        lately.length > BEGINS_WITHIN &&
        lately.every((one) => one.word === word)
      const drives = lately.every(({ seat, slowestKmh }) => seat === 'wheel' && slowestKmh > SLOW_KMH)
      const isBlind = last(at, 4).some((one) => one.isBlind)
      const works = !isRest(word.duty)
      const stands = last(at, ENDS_WITHIN).every(({ fastestKmh }) => fastestKmh === 0)
      const hasDriven = last(at, DRIVES_ON).some(({ seat, fastestKmh }) => seat === 'wheel' && fastestKmh > 0)
      // The carrier answers to a position, and a truck that stands tells none: by then the phone has seen it move.
      const isBeingTold = truth.isUntold && last(at, 4).some(({ fastestKmh }) => fastestKmh === 0)
      // What the phone saw last counts for five minutes, where nothing else tells.
      const isLastSpeed = last(at, DRIVES_ON + 5).some((one) => one.isBlind)
      // An app that didn't run has seen nothing: it has its driver accept what the engine's device kept.
      const isToldLater = truth.isUnheard && isListed(at)
      // One that was opened on the road takes as long to see the drive as any other.
      const isJustOpened = truth.isHeard && lately.some((one) => one.isUnheard)
      const { seconds, until } = truth.moved
      const holdsWord = isRest(word.duty)
        ? until - word.minute < PARKS_WITHIN
        : word.endsDriving && seconds <= PULLS_UP_FOR
      const found = {
        'He drives, and his log has no driving':
          isSteady &&
          drives &&
          works &&
          !word.move &&
          !isBlind &&
          status !== DRIVING &&
          !isToldLater &&
          !isJustOpened,
        'A yard move on the road':
          isSteady && drives && !word.move && !isBlind && move === YARD_MOVE && truth.slowestKmh > YARD_KMH,
        'His log has driving, and he drove nothing':
          status === DRIVING &&
          answer !== DRIVING &&
          !hasDriven &&
          word.duty !== DRIVING &&
          !isBeingTold &&
          !isLastSpeed,
        'He works, and his log has a rest': isSteady && works && isRest(status) && answer !== status,
        'The truck stands, and his word doesn’t count':
          isSteady && stands && holdsWord && word.duty !== DRIVING && status !== word.duty && !isLastSpeed,
        'His personal conveyance is gone': isSteady && word.move && move === undefined,
      }
      return Object.entries(found).flatMap(([fault, isSo]) => (isSo ? [{ at, fault }] : []))
    }),
  )

  const listed = drives.flatMap(({ startTime, endTime }) => {
    const isDriven = rows.some(
      (row) => row.status === DRIVING && row.starttime < endTime && startTime < row.endtime,
    )
    const ends = [startTime, endTime - MINUTE].map((at) => last(at + MINUTE, 2))
    const stood = ends.some(
      (around) => around.length > 0 && around.every(({ fastestKmh }) => fastestKmh === 0),
    )
    const isHis = isDriven || stood
    return isHis ? [`${timeOfDay(startTime)}-${timeOfDay(endTime)} is listed as unidentified driving`] : []
  })
  return [...inLog, ...listed]
}

/** Minutes of the same fault in a row are one. */
function spansOf(found: { at: number; fault: string }[]): string[] {
  const spans: { from: number; until: number; fault: string }[] = []
  for (const { at, fault } of found) {
    const known = spans.find((span) => span.fault === fault && span.until === at)
    if (known) known.until += MINUTE
    else spans.push({ from: at, until: at + MINUTE, fault })
  }
  return spans.map(({ from, until, fault }) => `${timeOfDay(from)}-${timeOfDay(until)} ${fault}`)
}
