// What really happened, whatever the phones make of it.
import { KM_CONV, MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../src/core/time/clock.ts'
import { beginText } from '../../src/core/time/dateTexts.ts'
import { DRIVING, type Duty, type ElogRow, OFF_DUTY, ON_DUTY } from '../../src/records/log/elogRow.ts'
import { between, type Spot } from '../rounds/roads.ts'
import type { TruckState } from '../truck/truck.ts'
import { rowsText } from '../weeks/audit.ts'
import type { Paper } from '../weeks/papers/pages.ts'

/** Somebody moved a vehicle without a halt. */
export type Drive = {
  who: string
  /** All who sat in it. */
  riders: string[]
  vehicle: string
  from: number
  /** `Infinity` while he drives. */
  to: number
  miles: [begin: number, end: number]
  /** Where it ended. */
  spot: Spot
  /** Where the vehicle was, each half minute. */
  way: Mark[]
}

type Mark = { at: number; miles: number; spot: Spot }

/** What the driver told his phone, by a tap or as an answer. `from`: he has corrected his log from then on. `isHeard`: the phone has done it. */
export type Word = { who: string; at: number; duty: Duty; from?: number; isHeard?: boolean }

/** He or his office has corrected these minutes of his log. `at`: when he did. */
export type Correction = { who: string; byOffice?: true; at?: number; duty: Duty; from: number; to: number }

export type Question = {
  who: string
  /** The handset that asked. */
  on: object
  at: number
  title: string
  text: string
  answer: string
}

/** What he wrote down, with so many photos. `at`: the time that its page shows. */
export type Written = {
  who: string
  paper: Pick<Paper, 'name' | 'type' | 'status' | 'hasOdometer'>
  at: number
  spot: Spot
  vehicle: string
  miles: number
  /** Of a receipt. */
  total?: string
  photos: number
  isSigned: boolean
}

/** The shipping document and trailer that he or his office has named. `after`: the load that the speaker still knew. */
export type Load = {
  who: string
  at: number
  document: string
  trailer: string
  after?: Load
  /** He said it first without a network. */
  isUnheard?: boolean
}

/** A row of the log, as phone and carrier both tell it. */
export type LogEntry = Pick<ElogRow, 'status' | 'starttime' | 'endtime'> &
  Record<'reason' | 'authority' | 'city', string> & { odometer: number }

/** Such as a note or a waiting time. `isIn`: among the rows of that time. If the log has another duty there since, it needn't have this. */
export type Addition = {
  who: string
  what: string
  duty?: number
  from: number
  to: number
  isIn(rows: LogEntry[]): boolean
}

export type Diary = ReturnType<typeof newDiary>

export function newDiary() {
  const drives: Drive[] = []
  const last = new Map<string, Drive>()
  const words: Word[] = []
  const corrections: Correction[] = []
  const questions: Question[] = []
  const papers: Written[] = []
  const loads: Load[] = []
  /** Personal conveyance: he drives for himself, and has said so. */
  const privately: { who: string; from: number; to: number }[] = []
  /** When a wrong clock was put right. */
  const leaps: number[] = []
  /** The duties of each day that he has certified, as they were then. `isOutdated`: the office has corrected it, and one of them didn't know of the other. */
  const certified: { who: string; day: number; rows: string; isOutdated: boolean }[] = []
  /** He sits down in it. */
  const boardings: { who: string; vehicle: string; at: number }[] = []
  /** He tells his phone that it is his truck. */
  const named: typeof boardings = []
  /** When a truck had no device that works. */
  const mute: { vehicle: string; from: number; to: number }[] = []
  /** When each phone slept, or the app had ended. The last time may still run. */
  const silences: { who: string; from: number; to: number; hasEnded?: boolean }[] = []
  /** He signs in on another phone. */
  const handovers: { who: string; from: number; to: number; isEastern: boolean }[] = []
  /** What he has added to his log beside the duties. */
  const additions: Addition[] = []
  /** When his phone was full. */
  const full: typeof privately = []
  /** When each phone saved power, and the app ran a few seconds a minute. */
  const savings: typeof privately = []

  return {
    ...{
      drives,
      words,
      corrections,
      questions,
      papers,
      loads,
      privately,
      certified,
      leaps,
      boardings,
      named,
      mute,
      silences,
      savings,
      full,
      handovers,
      additions,
    },
    /** Each second of a vehicle. */
    second(
      vehicle: string,
      who: string | undefined,
      riders: string[],
      { speedKmh, odometerKm, spot }: TruckState,
    ): void {
      const [at, miles] = [Date.now(), odometerKm / KM_CONV]
      let drive = last.get(vehicle)
      if (drive?.to !== Infinity && speedKmh === 0) return
      if (drive?.to !== Infinity) {
        const [by, way] = [who ?? 'nobody', [{ at, miles, spot }]]
        drive = { who: by, riders, vehicle, from: at, to: Infinity, miles: [miles, miles], spot, way }
        last.set(vehicle, drive)
        drives.push(drive)
      }
      Object.assign(drive, { spot, miles: [drive.miles[0], miles], to: speedKmh > 0 ? Infinity : at })
      if (speedKmh === 0 || at >= drive.way.at(-1)!.at + 30 * SECOND) drive.way.push({ at, miles, spot })
    },
  }
}

/** His office changes his log, or he takes his signature back: he is asked to certify that day again. */
export function isUnsigned({ certified }: Diary, name: string, at: number): void {
  for (const signed of certified)
    if (signed.who === name && signed.day === dayDelta(at, 0)) signed.isOutdated = true
}

/** A day's duties, however many rows tell them. */
export function dutiesText(rows: Pick<ElogRow, 'status' | 'starttime' | 'endtime'>[]): string {
  const joined: typeof rows = []
  for (const row of rows) {
    const last = joined.at(-1)
    if (last?.status === row.status) last.endtime = row.endtime
    else joined.push({ ...row })
  }
  return rowsText(joined)
}

/** Or a tow truck. It carries the driver in his truck. */
export const FERRY = 'the ferry'

/** The log days from then on. */
export function daysSince(since: number): number[] {
  const days: number[] = []
  for (let day = dayDelta(since, 0); day <= todayMidnight(); day = dayDelta(day, 1)) days.push(day)
  return days
}

export const sumOf = (all: number[]) => all.reduce((total, one) => total + one, 0)

/** The drives of one driver in the carrier's trucks. A halt of less than `halt` ends none, unless he drives on for himself. */
export function drivesOf({ drives, privately }: Diary, who: string, halt = MINUTE): Drive[] {
  const joined: Drive[] = []
  for (const drive of drives.filter((one) => one.who === who && one.vehicle.startsWith('Truck'))) {
    const last = joined.at(-1)
    const goesHisWay = privately.some(
      (one) => one.who === who && last && last.to <= one.from && one.from <= drive.from,
    )
    if (last?.vehicle === drive.vehicle && drive.from - last.to < halt && !goesHisWay)
      Object.assign(last, {
        ...{ ...drive, from: last.from, miles: [last.miles[0], drive.miles[1]] },
        way: [...last.way, ...drive.way],
      })
    else joined.push({ ...drive })
  }
  return joined
}

/**
 * Of which time his phone asks him then. If the question names none that began so, it is the last one. An app that he opens again at once has missed
 * nothing. One that he opens for seconds may not have told his log that it ran.
 */
export function silenceAsked({ silences }: Diary, name: string, { at, text }: { at: number; text: string }) {
  const known = silences.filter(({ who, from, to }) => who === name && to <= at && to - from >= MINUTE)
  // An app notes twice a minute that it is awake: the silence may begin for it in the minute before.
  const isNamed = (begin: number) => text.includes(`from ${beginText(begin, at)} `)
  const asked = known.findLast(({ from }) => isNamed(from + MINUTE) || isNamed(from)) ?? known.at(-1)
  const until = (to: number, next: (typeof known)[0]) =>
    to < next.to && next.from - to < MINUTE ? next.to : to
  return asked && { ...asked, to: known.reduce(until, asked.to) }
}

/** The odometer of the vehicle at that time. */
export function milesAt(
  { drives }: Diary,
  { name, firstKm }: { name: string; firstKm: number },
  at: number,
): number {
  const last = drives.findLast((drive) => drive.vehicle === name && drive.from <= at)
  return last ? markAt(last, at).miles : firstKm / KM_CONV
}

/** How far the vehicle had come by then, and where it was. */
export function markAt({ way }: Drive, at: number): Omit<Mark, 'at'> {
  const next = way.find((mark) => mark.at > at)
  const before = way[next ? way.indexOf(next) - 1 : way.length - 1]
  if (!next || !before) return before ?? way[0]
  const share = (at - before.at) / (next.at - before.at)
  return {
    miles: before.miles + (next.miles - before.miles) * share,
    spot: between(before.spot, next.spot, share),
  }
}

/** What the driver did for most of that time, as he would say it himself. */
export function didAt(diary: Diary, who: string, { from, to }: { from: number; to: number }): Duty {
  const end = Math.min(to, Date.now())
  const driven = drivesOf(diary, who).reduce(
    (ms, drive) => ms + Math.max(0, Math.min(end, drive.to) - Math.max(from, drive.from)),
    0,
  )
  if (driven > (end - from) / 2) return DRIVING
  const said =
    diary.words.findLast((word) => word.who === who && word.at <= (from + end) / 2)?.duty ?? OFF_DUTY
  // He had tapped that for a drive that has ended.
  return said === DRIVING ? ON_DUTY : said
}
