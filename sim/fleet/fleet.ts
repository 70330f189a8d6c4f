import { setHomeTimeZone } from '../../src/core/time/clock.ts'
import { type HomeTimeZone, timezoneList } from '../../src/records/app/timezoneList.ts'
import type { Duty, ElogRow } from '../../src/records/log/elogRow.ts'
import { openCarrier } from '../carrier/carrier.ts'
import { randomFrom } from '../random.ts'
import { type App, type Handset, newHandset } from '../restart/startApp.ts'
import { steppedTime } from '../time.ts'
import { beginning } from '../weeks/beginning.ts'
import type { Entry } from '../weeks/papers/entries.ts'
import type { Week } from '../weeks/week.ts'

/** A phone or tablet of the fleet. A driver has it in hand, or it lies in a cab. */
export type Phone = {
  name: string
  handset: Handset
  app?: App
  /** Who is signed in, as far as the phone knows. */
  user?: Trucker
  /** The home terminal's zone that was last chosen on this phone. */
  zone: HomeTimeZone
  /** Inspections, fuel purchases and the like that were entered on this phone. */
  entries: Entry[]
}

/** A driver of the fleet. His week goes on with whatever phone he has in hand. */
export type Trucker = Week & {
  name: string
  /** The phone in the driver's hand; none while he is signed out. */
  phone?: Phone
  lastPhone?: Phone
  /** The driver's last phone is gone, with all that only it knew. */
  hasLostPhone: boolean
  /** Times of which the carrier hadn't heard when the driver took the next phone, and whether he had tapped a duty then. */
  unheard: { from: number; until: number; hasChosen: boolean }[]
  /** Days that the office has changed after the driver had signed them. */
  changedLater: Set<number>
  sayings: Saying[]
  faults: Fault[]
}

/** A log row, as phone and carrier both tell it. */
export type LogEntry = Pick<ElogRow, 'status' | 'starttime' | 'endtime'> &
  Record<'reason' | 'authority' | 'city', string> &
  Record<'odometer' | 'assetid', number>

/**
 * Something that the driver or the office has added to the log beside its duties, such as a note or a waiting time. In the end, phone and
 * carrier must both have it.
 */
export type Saying = {
  /** "waiting time" */
  kind: string
  /** The time in the log to which it belongs. Without `until`, a single instant. */
  at: number
  until?: number
  /** The duty to which it was added, or which the office has made of that since. If the log has another one there, it needn't have this. */
  duty?: Duty
  /** It belongs to that duty: if the office changes the duty, it goes. */
  isOfDuty?: boolean
  /** The phone on which the driver entered it; none if it is the office's. */
  phone?: Phone
  isIn(rows: LogEntry[]): boolean
}

export type Fault = { kind: string; text: string }

/** Phones that live side by side on one clock, with one carrier. */
export type Fleet = Pick<Week, 'time' | 'carrier' | 'story'> & {
  phones: Phone[]
  truckers: Trucker[]
  /** The inspections, fuel purchases and border crossings of all drivers. No two have the same number. */
  papers: Entry[]
  /** The name of the newest phone. */
  lastName: string
}

export function newFleet(phones: string[], names: string[], start = '2026-06-08T06:00:20'): Fleet {
  setHomeTimeZone(-6, false)
  const time = steppedTime()
  time.is(start)
  const [carrier, story] = [openCarrier(), [] as string[]]
  const truckers = names.map((name) => {
    const own = {
      name,
      story,
      entries: [],
      random: randomFrom(1),
      hasLostPhone: false,
      sayings: [],
      unheard: [],
      faults: [],
    }
    const changedLater = new Set<number>()
    // The driver's app comes with the first phone that he takes.
    return { ...beginning(time, carrier, name), ...own, changedLater } as Omit<Trucker, 'app'> as Trucker
  })
  return {
    time,
    carrier,
    story,
    truckers,
    phones: phones.map(newPhone),
    papers: [],
    lastName: phones.at(-1)!,
  }
}

export const newPhone = (name: string): Phone => ({
  name,
  handset: newHandset(name),
  entries: [],
  zone: timezoneList[2],
})
