// What truck and driver did, minute by minute and apart from the app, and what his log must make of it.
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
  YARD_MOVE,
} from '../../src/records/log/elogRow.ts'
import type { UnassignedDrive } from '../../src/records/log/unassignedDriving.ts'

export type Seat = 'wheel' | 'beside' | 'outside'

/** What he last said of himself. `rolled`: the truck still moved, and hasn't stood since. */
type Word = { duty: Duty; move: boolean; rolled: boolean; minute: number }

type Minute = Word & {
  seat: Seat
  slowestKmh: number
  fastestKmh: number
  /** Another one drives, and only the carrier tells it. */
  isUntold: boolean
  /** Neither engine nor satellites tell the phone that the truck moves. */
  isBlind: boolean
}

export type Truth = ReturnType<typeof openTruth>

export function openTruth() {
  const minutes = new Map<number, Minute>()
  const now = { seat: 'wheel' as Seat, isUntold: false, isBlind: false, isWithoutSky: false }
  let word: Word = { duty: OFF_DUTY, move: false, rolled: false, minute: 0 }

  return {
    minutes,
    now,
    says(duty: Duty, kmh: number, move = false): void {
      word = { duty, move, rolled: kmh > 0, minute: roundLastMin(Date.now()) }
    },
    second(kmh: number): void {
      if (kmh === 0) word = { ...word, rolled: false }
      const minute = roundLastMin(Date.now())
      const { slowestKmh = kmh, fastestKmh = kmh, isBlind = false } = minutes.get(minute) ?? {}
      minutes.set(minute, {
        ...word,
        seat: now.seat,
        isUntold: now.isUntold,
        slowestKmh: Math.min(slowestKmh, kmh),
        fastestKmh: Math.max(fastestKmh, kmh),
        isBlind: isBlind || now.isBlind,
      })
    },
  }
}

/** Driving goes on for six minutes after the halt, and by the phone alone that shows late: the way of 90 seconds counts. */
const DRIVES_ON = 8
/** Driving begins by itself within so many minutes. */
const BEGINS_WITHIN = 2
const SLOW_KMH = 20
const YARD_KMH = 33

/** Of one day's log: what is wrong in it. */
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

  const ofDay = [...minutes].filter(([at]) => dayDelta(at, 0) === day)
  const inLog = ofDay.flatMap(([at, truth]) => {
    const status = rows.filter(isDutyRow).find(holds(at))?.status
    const move = rows.filter(isMoveRow).find(holds(at))?.status
    const lately = last(at, BEGINS_WITHIN)
    // A minute belongs to the duty that is chosen in it.
    const isSteady =
      minutes.get(at + MINUTE)?.minute === truth.minute &&
      lately.length > BEGINS_WITHIN &&
      lately.every((one) => one.minute === truth.minute)
    const drives = lately.every(({ seat, slowestKmh }) => seat === 'wheel' && slowestKmh > SLOW_KMH)
    const isBlind = last(at, 4).some((one) => one.isBlind)
    const works = truth.duty === DRIVING || truth.duty === ON_DUTY
    const stands = lately.every(({ fastestKmh }) => fastestKmh === 0)
    const hasDriven = last(at, DRIVES_ON).some(({ seat, fastestKmh }) => seat === 'wheel' && fastestKmh > 0)
    // The carrier answers to a position, and a truck that stands tells none: by then the phone has seen it move.
    const isBeingTold = truth.isUntold && last(at, 4).some(({ fastestKmh }) => fastestKmh === 0)
    // What the phone saw last counts for five minutes, where nothing else tells.
    const isLastSpeed = last(at, DRIVES_ON + 5).some((one) => one.isBlind)
    const found = {
      'He drives, and his log has no driving':
        isSteady && drives && works && !truth.move && !isBlind && status !== DRIVING,
      'A yard move on the road':
        isSteady && drives && !truth.move && !isBlind && move === YARD_MOVE && truth.slowestKmh > YARD_KMH,
      'His log has driving, and he drove nothing':
        status === DRIVING && !hasDriven && truth.duty !== DRIVING && !isBeingTold && !isLastSpeed,
      'He rests, and his log tells otherwise':
        isSteady &&
        truth.duty < DRIVING &&
        (stands || !truth.rolled) &&
        !lately.some(({ rolled }) => rolled) &&
        status !== truth.duty,
      'His personal conveyance is gone': isSteady && truth.move && move === undefined,
    }
    return Object.entries(found).flatMap(([fault, isSo]) => (isSo ? [`${timeOfDay(at)} ${fault}`] : []))
  })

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
