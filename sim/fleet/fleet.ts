import { vi } from 'vitest'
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

/** A phone or tablet, in a hand or left in a cab. */
export type Phone = {
  name: string
  handset: Handset
  app?: App
  /** Who is signed in, as far as the phone knows. */
  user?: Trucker
  /** Of the last home terminal that was chosen on it. */
  zone: HomeTimeZone
  /** Papers that were filled in on it. */
  entries: Entry[]
}

/** A driver of the fleet. His week goes on with whatever phone he has in hand. */
export type Trucker = Week & {
  name: string
  /** None while he is signed out. */
  phone?: Phone
  lastPhone?: Phone
  /** His last phone is gone, with all that only it knew. */
  hasLostPhone: boolean
  /** Of which the carrier hadn't heard when he took the next phone. */
  unheard: { from: number; until: number }[]
  /** Days that the office has changed after he had signed them. */
  changedLater: Set<number>
  sayings: Saying[]
  faults: Fault[]
}

/** A log row, as phone and carrier both tell it. */
export type Told = Pick<ElogRow, 'status' | 'starttime' | 'endtime'> &
  Record<'reason' | 'authority' | 'city', string> &
  Record<'odometer' | 'assetid', number>

/** What he or the office has said of his log beside its duties. */
export type Saying = {
  /** "waiting time" */
  kind: string
  /** The time of the log that it is about; an instant, without `until`. */
  at: number
  until?: number
  /** Under which it was said, or which the office has made of that since. Under another one it says nothing. */
  duty?: Duty
  /** It ends with that duty, whoever changes it. */
  isOfDuty?: boolean
  /** On which it was said; none for the office's. */
  phone?: Phone
  isIn(rows: Told[]): boolean
}

export type Fault = { kind: string; text: string }

/** Phones that live side by side on one clock, with one carrier. */
export type Fleet = Pick<Week, 'time' | 'carrier' | 'story'> & {
  phones: Phone[]
  truckers: Trucker[]
  /** Of all drivers: no two have the same number. */
  papers: Entry[]
  /** Of the newest phone. */
  lastName: string
}

export function newFleet(phones: string[], names: string[], start = '2026-06-08T06:00:20'): Fleet {
  setHomeTimeZone(-6, false)
  const time = steppedTime()
  vi.clearAllTimers()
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
    // His app comes with the first phone that he takes.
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
