import { MINUTE } from '../../src/core/text/units.ts'
import { calendarOf, roundLastMin } from '../../src/core/time/clock.ts'
import type { Duty } from '../../src/records/log/elogRow.ts'
import type { Carrier } from '../carrier/carrier.ts'
import type { Driver } from '../carrier/company.ts'
import type { Random } from '../random.ts'
import type { App, Handset } from '../restart/startApp.ts'
import type { SteppedTime } from '../time.ts'
import type { Cab } from '../truck/cab.ts'
import type { Diary } from './diary.ts'
import type { Entry } from './papers/entries.ts'

/** A driver, his two phones and his carrier, as they stand at one moment of a week. */
export type Week = {
  random: Random
  time: SteppedTime
  carrier: Carrier
  driver: Driver
  /** The one in use comes first. */
  handsets: Handset[]
  app: App
  /** One of several who live side by side: so his story calls him. */
  name?: string
  /** Where the truck has an engine device. */
  cab?: Cab
  /** Whatever the app asks waits. */
  looksAway?: boolean
  /** By how much the phone's clock is ahead. */
  clock: { aheadBy: number }

  diary: Diary
  /** What the driver is doing. */
  duty: Duty
  /** Choices of which the app hasn't said yet that they are stored, and the duty before them. */
  unconfirmed?: { from: number; duties: Duty[] }
  /** Up to here the log must survive whatever happens. */
  toldUntil: number
  /** The first log day that the phone in use must hold. */
  firstDay: number
  /** Each certified day, as it was signed. */
  signed: Map<number, string>
  /** Whatever else the driver has entered. */
  entries: Entry[]
  /** For whoever has to find out what went wrong. */
  story: string[]
}

/** By their numbers. */
export const DUTY_NAMES = ['off duty', 'sleeper', 'driving', 'on duty'] as const

export const minuteAfter = (time: number) => roundLastMin(time) + MINUTE

export function timeText(time: number): string {
  const { month, day, hour, minute, second } = calendarOf(time)
  return `${month}/${day} ${[hour, minute, second].map((part) => String(part).padStart(2, '0')).join(':')}`
}

export function note({ story, name }: Pick<Week, 'story' | 'name'>, text: string): void {
  story.push([timeText(Date.now()), name, text].filter(Boolean).join(' '))
}
