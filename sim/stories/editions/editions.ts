// The editions of the app that `docs/carrier.md` names, each with the work of its drivers, and with what the law lets them do.
import type { EditionFlags } from '../../../src/core/build.ts'
import { CANADA_1 } from '../../law/canada.ts'
import type { Law } from '../../law/judge.ts'
import { US_BUS, US_SEVENTY, US_WELL } from '../../law/us.ts'

type Pause = 'lunch' | 'waits at the well' | 'rests on duty'

export type Edition = {
  flags: Partial<EditionFlags>
  who: 'Dale' | 'Étienne'
  /** The carrier's, by the names of its reply. */
  rules: object
  law: Law
  /** How far his customers are, in miles. */
  reach: [nearest: number, farthest: number]
  /** Minutes at a customer's. */
  work: [shortest: number, longest: number]
  pause: Pause
  /** The short-haul radius that he claims for his day: of 395.1(e)(1), or for drivers without a commercial licence. */
  claims?: 0 | 1
  /** Exempt near his farms, he has other hours left than the law gives to the others. */
  isFarmer?: true
}

const SEVENTY = { Cycle: 2, RestartCycle: 2, Country: 0 }
const NEARBY = { ...SEVENTY, ShortHaul100Exception: 1 }
/** 395.1(e) lifts the 30-minute break. */
const SHORT_HAUL: Law = { ...US_SEVENTY, days: { cycle: US_SEVENTY.days.cycle } }

const FREIGHT = {
  ...{ flags: {}, who: 'Dale', rules: SEVENTY, law: US_SEVENTY, pause: 'lunch' },
  ...{ reach: [8, 25], work: [60, 300] },
} satisfies Edition
const LOCAL = {
  ...{ ...FREIGHT, rules: NEARBY, law: SHORT_HAUL, claims: 0 },
  ...{ reach: [2, 10], work: [60, 300] },
} satisfies Edition
const BUS = {
  ...{ ...FREIGHT, flags: { passenger: 1 }, law: US_BUS },
  rules: { Cycle: 2, RestartCycle: 0, Country: 0, PassengerCarrying: 1 },
} satisfies Edition

export const EDITIONS = {
  standard: FREIGHT,
  lite: { ...FREIGHT, flags: { liteVer: 1 } },
  Canada: {
    ...{ ...FREIGHT, flags: { canadaSpecific: 1 }, who: 'Étienne', law: CANADA_1 },
    rules: { Cycle: 3, RestartCycle: 3, Country: 1 },
  },
  farms: { ...FREIGHT, flags: { agriculture: 1 }, isFarmer: true },
  'oil field': {
    ...{ ...FREIGHT, flags: { ogm: 1 }, reach: [8, 20], law: US_WELL, pause: 'waits at the well' },
    rules: { Cycle: 2, RestartCycle: 1, Country: 0, OilWaitingTimeException: 1 },
  },
  'short haul': { ...LOCAL, flags: { shortHaulDriver: 1 } },
  construction: { ...LOCAL, flags: { construction: 1 }, pause: 'rests on duty' },
  waste: { ...LOCAL, flags: { waste: 1 }, claims: 1 },
  bus: BUS,
  'city bus': { ...BUS, rules: { ...BUS.rules, ShortHaul100Exception: 1 }, reach: [2, 10], claims: 0 },
} satisfies Record<string, Edition>
export type EditionName = keyof typeof EDITIONS
