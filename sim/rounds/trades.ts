// Random days of trades whose trucks come to one address again and again. Only positions and plans: a hundred days take seconds.
import { limit } from '../fortnight/limits.ts'
import type { Random } from '../random.ts'
import { beside, HOME, metersApart, type Spot } from './roads.ts'

export type Place = { name: string; id: number; door: Spot }
/**
 * A halt without `serves` uses up no line of the plan, such as the last stop in the yard in most
 * trades.
 */
export type Halt = {
  at: Place
  minutes: number
  /** In place of `minutes`: the hour at which he leaves, from midnight. */
  until?: number
  /** He waits there until he is let in. */
  isGate?: boolean
  /** So many lines of his plan, from the next one on. */
  serves?: number
  /** "Depart" on the first of these lines, "Arrive" and "Depart" on the second. */
  taps?: boolean
  /** For half a minute, his phone believes that he is there. */
  jumpsTo?: Place
}
/** Hours from midnight. He is due when he should come, at the last hour of the day if that is later, or at any time, which lists write as 0:00. */
export type Day = {
  /**
   * May pass 24, which means the small hours of the next day.
   */
  begin: number
  halts: Halt[]
  due?: 'when he comes' | 'an hour later' | '90 minutes later' | 'by 23:00' | 'any time' | number
}
/**
 * The outer call draws what stays the same for all days, such as the customers; the inner one
 * draws a single day. Moving a draw from one to the other changes whether he comes back to the
 * same addresses.
 */
export type Trade = (random: Random) => () => Day

/**
 * Numbers must differ within a trade, as the id follows from them: 3 becomes '#3' with id 703, and
 * the yard has 700.
 */
const place = (id: number, door: Spot): Place => ({ name: `#${id}`, id: 700 + id, door })
export const yard = place(0, HOME)
/**
 * Draws from a square reaching `km` to each side, so a corner lies about 1.4 times as far away.
 * Spots next to the yard are drawn again; with a square wholly inside that limit, such as 0.5 km,
 * this would never end.
 */
const around = (random: Random, km: number): Spot => {
  const spot = beside(HOME, random.below(2000 * km) - 1000 * km, random.below(2000 * km) - 1000 * km)
  return isNextToYard(spot) ? around(random, km) : spot
}
const isNextToYard = limit('customer next to the yard', (spot: Spot) => metersApart(HOME, spot) < 800)
/**
 * `to` is left out: 2 and 6 give 2 to 5.
 */
const some = (random: Random, from: number, to: number) => from + random.below(to - from)
const times = <Made>(count: number, make: (nth: number) => Made) =>
  Array.from({ length: count }, (_, n) => make(n))

const DUES = ['when he comes', 'by 23:00', 'any time'] as const

const readyMix =
  (due: Day['due']): Trade =>
  (random) => {
    const sites = times(5, (nth) => place(nth + 1, around(random, 9)))
    return () => {
      // The site of the day gets most loads: 70 in 100 directly, and a fifth of the other 30 by
      // chance, so about 76.
      const site = random.oneOf(sites)
      const loads = times(some(random, 2, 6), () => [
        { at: yard, minutes: some(random, 5, 14), serves: 1 },
        { at: random.chance(70) ? site : random.oneOf(sites), minutes: some(random, 20, 60), serves: 1 },
      ])
      return {
        due,
        begin: 5 + random.below(3),
        halts: [...loads.flat(), { at: yard, minutes: some(random, 5, 40) }],
      }
    }
  }

export const TRADES = {
  readyMix: readyMix('when he comes'),
  readyMixAheadOfPlan: readyMix('90 minutes later'),
  heatingOil: (random) => {
    const houses = times(20, (nth) => place(nth + 1, around(random, 6)))
    return () => {
      // A function, so that the second round is drawn afresh. Within a round a house drawn twice
      // is kept once: A, B, A leaves A, B. The same house may still come up in both rounds.
      const round = () => [
        { at: yard, minutes: some(random, 12, 30), serves: 1 },
        ...times(some(random, 3, 6), () => random.oneOf(houses))
          .filter((house, nth, all) => all.indexOf(house) === nth)
          .map((at) => ({ at, minutes: some(random, 6, 25), serves: 1 })),
      ]
      return { begin: 6, halts: [...round(), ...round(), { at: yard, minutes: some(random, 5, 40) }] }
    }
  },
  nightTwice: (random) => {
    const [mill, port] = times(2, (nth) => place(nth + 1, around(random, 12)))
    // Drawn once for the whole trade, like the hour below; the minutes past that hour change from
    // day to day.
    const due = random.oneOf(DUES)
    const begin = some(random, 20, 23)
    return () => ({
      due,
      begin: begin + random.below(60) / 60,
      halts: [
        ...[mill, port, mill].map((at) => ({ at, minutes: some(random, 8, 50), serves: 1 })),
        { at: yard, minutes: 10 },
      ],
    })
  },
  // He begins between 22:00 and 00:29, as 149 / 60 adds almost two and a half hours. The stop
  // stays due at 23:30, even when he sets out after that.
  lateOnce: (random) => {
    const mill = place(1, around(random, 12))
    return () => ({
      begin: 22 + random.below(150) / 60,
      halts: [
        { at: mill, minutes: some(random, 20, 80), serves: 1 },
        { at: yard, minutes: 10 },
      ],
      due: 23.5,
    })
  },
  // The yard serves a line of its own here, at the end of a tour that began the evening before.
  backInMorning: (random) => {
    const far = times(2, (nth) => place(nth + 1, around(random, 150)))
    const [begin, due] = [some(random, 17, 21), random.oneOf(DUES)]
    return () => ({
      due,
      begin: begin + random.below(60) / 60,
      halts: [
        ...far.map((at) => ({ at, minutes: some(random, 20, 60), serves: 1 })),
        { at: yard, minutes: some(random, 5, 30), serves: 1 },
      ],
    })
  },
  // The relay lies 90 to 109 km due north. The yard is on the plan twice, before and after it.
  loadsInYardByNight: (random) => {
    const relay = place(1, beside(HOME, some(random, 90, 110) * 1000))
    return () => ({
      begin: 21 + random.below(60) / 60,
      halts: [yard, relay, yard].map((at) => ({ at, minutes: some(random, 20, 50), serves: 1 })),
    })
  },
  aheadOfPlanByNight: (random) => {
    const rack = place(1, around(random, 12))
    // Numbered from 2, because the rack has 1.
    const stations = times(8, (nth) => place(nth + 2, around(random, 20)))
    return () => {
      const loads = times(some(random, 3, 5), () => [
        { at: rack, minutes: some(random, 25, 45), serves: 1 },
        { at: random.oneOf(stations), minutes: some(random, 30, 55), serves: 1 },
      ])
      return { begin: 19, due: 'an hour later', halts: [...loads.flat(), { at: yard, minutes: 20 }] }
    }
  },
  // The gate keeps the mill's name and id, and only its door is moved, 110 to 199 m north. He
  // leaves it between 00:01 and 00:19 whatever time he came, and the line is served at the mill's
  // own door afterwards.
  gateOverMidnight: (random) => {
    const mill = place(1, around(random, 12))
    const port = place(2, around(random, 12))
    return () => ({
      begin: 22.4 + random.below(20) / 60,
      halts: [
        { at: port, minutes: some(random, 20, 50), serves: 1 },
        {
          at: { ...mill, door: beside(mill.door, some(random, 110, 200)) },
          minutes: 0,
          until: 24 + some(random, 1, 20) / 60,
          isGate: true,
        },
        { at: mill, minutes: some(random, 20, 50), serves: 1 },
        { at: yard, minutes: 10 },
      ],
    })
  },
  twoOrders: (random) => {
    const shops = times(4, (nth) => place(nth + 1, around(random, 9)))
    return () => {
      // One shop a day has two lines for a single halt. Taps can occur only there, in about 60 of
      // 100 cases.
      const twice = random.below(4)
      return {
        begin: 6 + random.below(3),
        halts: [
          ...shops.map((at, nth) => ({
            at,
            minutes: some(random, 15, 50),
            serves: nth === twice ? 2 : 1,
            taps: nth === twice && random.chance(60),
          })),
          { at: yard, minutes: 10 },
        ],
      }
    }
  },
  parcels: (random) => {
    const street = around(random, 5)
    // Twelve doors stand in a row 200 m apart, 2.2 km from first to last; the other twelve are
    // scattered around the yard.
    const doors = times(24, (nth) =>
      place(nth + 1, nth < 12 ? beside(street, 0, nth * 200) : around(random, 4)),
    )
    return () => {
      // About 18 of the 24 doors, still in their fixed order. A jump picks among these, so it may
      // even pick the house where he stands.
      const today = doors.filter(() => random.chance(75))
      return {
        begin: 7,
        halts: [
          ...today.map((at) => ({
            at,
            minutes: some(random, 5, 25),
            serves: 1,
            jumpsTo: random.chance(10) ? random.oneOf(today) : undefined,
          })),
          { at: yard, minutes: 10 },
        ],
      }
    }
  },
  sentAway: (random) => {
    const shops = times(4, (nth) => place(nth + 1, around(random, 9)))
    return () => ({
      begin: 6,
      halts: [
        ...shops.flatMap((at) => {
          // Only this halt serves the line. When he is sent away, a short halt at the same door
          // and a wait 600 to 2999 m north come before it, both without a line.
          const visit = { at, minutes: some(random, 15, 50), serves: 1 }
          if (!random.chance(40)) return [visit]
          // Number 90 keeps the waiting place apart from the shops, which have 1 to 4.
          const waits = place(90, beside(at.door, some(random, 600, 3000)))
          return [{ at, minutes: some(random, 4, 12) }, { at: waits, minutes: some(random, 20, 70) }, visit]
        }),
        { at: yard, minutes: 10 },
      ],
    })
  },
} satisfies Record<string, Trade>

/**
 * Taken from the object itself, so a trade added there joins this type, and the test that runs
 * over its keys.
 */
export type TradeName = keyof typeof TRADES
