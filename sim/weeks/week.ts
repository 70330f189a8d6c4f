import { calendarOf } from '../../src/core/time/clock.ts'
import type { Duty } from '../../src/records/log/elogRow.ts'
import type { Carrier } from '../carrier/carrier.ts'
import type { Driver } from '../carrier/company.ts'
import type { Random } from '../random.ts'
import type { App, Handset } from '../restart/startApp.ts'
import type { SteppedTime } from '../time.ts'
import type { Cab } from '../truck/cab.ts'
import type { Entry } from './papers/entries.ts'

/** A driver, his two phones and his carrier, as they stand at one moment of a week. */
export type Week = {
  random: Random
  time: SteppedTime
  carrier: Carrier
  driver: Driver
  /** The phone in use comes first. */
  handsets: Handset[]
  app: App
  /** The driver's name in the story, where several drivers share one. */
  name?: string
  /** The truck, if it has an engine device. */
  cab?: Cab
  /** What the driver is doing. */
  duty: Duty
  /** What the driver has entered beside his duties, such as photos and fuel. */
  entries: Entry[]
  /** What happened, line by line, to find out what went wrong. */
  story: string[]
}

export const DUTY_NAMES = ['off duty', 'sleeper', 'driving', 'on duty'] as const

export function timeText(time: number): string {
  const { month, day, hour, minute, second } = calendarOf(time)
  return `${month}/${day} ${[hour, minute, second].map((part) => String(part).padStart(2, '0')).join(':')}`
}

export function note({ story, name }: Pick<Week, 'story' | 'name'>, text: string): void {
  story.push([timeText(Date.now()), name, text].filter(Boolean).join(' '))
}
