// The judge of these days. It keeps what truck and driver did in each minute, apart from the app, and compares the log with it. Recorded
// driving stands. The driver's last choice counts until his next one. What he hasn't chosen ends no duty.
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

/** The driver's last choice, and its minute. `endsDriving`: the truck moved then, or had stood for less than six minutes. */
type Word = { duty: Duty; move: boolean; minute: number; endsDriving: boolean }

/** For how many seconds he has driven since the driver's last choice, and until when. */
type Moved = { seconds: number; until: number }

type Minute = {
  word: Word
  seat: Seat
  slowestKmh: number
  fastestKmh: number
  moved: Moved
  /** The co-driver drives, and the app learns that only from the carrier. */
  isUntold: boolean
  /** Neither engine nor satellites tell the phone that the truck moves. */
  isBlind: boolean
  /** The app sleeps, or is dead. */
  isUnheard: boolean
  /** The app ran for a part of the minute at least. */
  isHeard: boolean
  /** What the driver has answered when he was asked about this minute. */
  answer?: Duty
}

export type Truth = ReturnType<typeof openTruth>

export function openTruth() {
  const minutes = new Map<number, Minute>()
  const now = { seat: 'wheel' as Seat, isBlind: false, isWithoutSky: false, isUnheard: false }
  let hasSaidBeside = false
  let moved: Moved = { seconds: 0, until: 0 }
  let word: Word = { duty: OFF_DUTY, move: false, minute: 0, endsDriving: false }
  /** Of which time he is asked: since his app died last, or what the question names. */
  let asked = { from: 0, to: Infinity }

  const unheard = () =>
    [...minutes].filter(([at, { isUnheard }]) => isUnheard && asked.from <= at && at < asked.to)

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
      // The choice may come after the last `second` of its minute.
      const known = minutes.get(minute)
      if (known) minutes.set(minute, { ...known, word, moved })
    },
    /** He corrects his log: he has done this since then, and goes on with it. */
    corrects(duty: Duty, since: number): void {
      this.says(duty)
      for (const [at, minute] of minutes) if (at >= since) minutes.set(at, { ...minute, word })
    },
    saysSeat(seat: 'wheel' | 'beside'): void {
      hasSaidBeside = seat === 'beside'
    },
    /** `lost`: since when nobody else has heard what he did, if it is lost with his phone. */
    dies(lost = Date.now()): void {
      asked = { from: roundLastMin(lost), to: Infinity }
      for (const [at, minute] of minutes)
        if (at >= asked.from) minutes.set(at, { ...minute, isUnheard: true })
      now.isUnheard = true
    },
    isAsked(question: string): void {
      const [from, to] = (question.match(/\d+:\d\d [AP]M/g) ?? []).map((text) =>
        [...minutes.keys()].findLast((at) => timeOfDay(at) === text),
      )
      if (from) asked = { from, to: to ?? Infinity }
    },
    /** What the driver did for most of the time in which the app was dead. He answers with that. */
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
    /** Nobody listened for less than an hour, and the truck stood: his duty has just gone on. */
    hasOnlyStood: () => unheard().length < 60 && unheard().every(([, { fastestKmh }]) => fastestKmh === 0),
    answers(duty: Duty): void {
      for (const [, minute] of unheard()) minute.answer = duty
    },
    second(at: number, kmh: number): void {
      const minute = roundLastMin(at)
      const known = minutes.get(minute)
      if (kmh > 0 && now.seat === 'wheel') moved = { seconds: moved.seconds + 1, until: at }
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

/** Minutes. Driving goes on for six minutes after the halt. A phone without an engine notices the halt up to 90 seconds late. */
const DRIVES_ON = 8
/** Minutes within which driving must begin by itself. */
const BEGINS_WITHIN = 2
/** Minutes. The truck must stand for one before the driver's choice counts, and devices tell the halt late. */
const ENDS_WITHIN = 1
/** A driver who taps a duty and then drives for longer, or sets off later, wasn't about to park. */
const PARKS_WITHIN = 10 * MINUTE
/** Seconds. A driver who taps On Duty and then drives for longer goes to another place. */
const PULLS_UP_FOR = 60
const SLOW_KMH = 20
const YARD_KMH = 33

const isRest = (duty: Duty) => duty === OFF_DUTY || duty === SLEEPER

/** The faults in the log of one day. `drives` are those that the app lists as unidentified. */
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
      // The carrier names the co-driver in its answer to a position. A truck that has just set off has sent none yet, so the app may have
      // this driver driving for some minutes.
      const isBeingTold = truth.isUntold && last(at, 4).some(({ fastestKmh }) => fastestKmh === 0)
      // Without engine and satellites, the phone's last speed counts for five minutes.
      const isLastSpeed = last(at, DRIVES_ON + 5).some((one) => one.isBlind)
      // The app didn't run in this minute. The engine's device has kept the drive, and the driver is asked to accept it.
      const isToldLater = truth.isUnheard && isListed(at)
      // The app was opened on the road, and needs its time to see that the truck moves.
      const isJustOpened = truth.isHeard && lately.some((one) => one.isUnheard)
      // A phone that fell asleep before it had seen the halt learns of it as it wakes, or has six minutes of driving.
      const isUnseen =
        last(at, ENDS_WITHIN).some((one) => one.isUnheard) && !last(at, 6).every((one) => one.isUnheard)
      const { seconds, until } = truth.moved
      const holdsWord =
        until - word.minute < PARKS_WITHIN &&
        (isRest(word.duty) || (word.endsDriving && seconds <= PULLS_UP_FOR))
      const found = {
        'He drives, and his log has no driving':
          isSteady &&
          drives &&
          works &&
          !word.move &&
          !isBlind &&
          status !== DRIVING &&
          // One answer tells all of the time in which no app ran.
          (answer ?? DRIVING) === DRIVING &&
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
          isSteady &&
          stands &&
          holdsWord &&
          word.duty !== DRIVING &&
          status !== word.duty &&
          status !== answer &&
          !isUnseen &&
          !isLastSpeed,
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
