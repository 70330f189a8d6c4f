import { build } from '../../../core/build.ts'

export type Exemption = {
  setting:
    | 'SHORT_HAUL_EXCEPTION'
    | 'SHORT_HAUL_100_EXCEPTION'
    | 'SHORT_HAUL_150_AG_EXCEPTION'
    | 'OIL_WAITING_TIME_EXCEPTION'
    | 'CANADIAN_OIL'
    | 'PASSENGER_CARRYING'
    | 'SCRA_EXEMPTION'
    | 'READY_MIXED_EXEMPTION'
  name: string
  /** Some editions settle it themselves at each start. */
  isOffered: () => boolean
}

const isOfOneTrade = () => [build.ogm, build.shortHaulDriver, build.construction, build.waste].includes(1)
const isForAnyLoad = () => !isOfOneTrade() && !build.passenger

export const EXEMPTIONS: Exemption[] = [
  { setting: 'PASSENGER_CARRYING', name: 'rules.passengers', isOffered: () => !isOfOneTrade() },
  { setting: 'SHORT_HAUL_EXCEPTION', name: 'rules.sixteenHours', isOffered: () => true },
  { setting: 'SHORT_HAUL_100_EXCEPTION', name: 'rules.airMiles', isOffered: () => true },
  {
    setting: 'SHORT_HAUL_150_AG_EXCEPTION',
    name: 'rules.agriculture',
    isOffered: () => isForAnyLoad() && !build.agriculture,
  },
  { setting: 'OIL_WAITING_TIME_EXCEPTION', name: 'rules.oilWaiting', isOffered: () => !build.passenger },
  { setting: 'CANADIAN_OIL', name: 'rules.canadianOil', isOffered: () => !build.passenger },
  { setting: 'SCRA_EXEMPTION', name: 'rules.scra', isOffered: isForAnyLoad },
  { setting: 'READY_MIXED_EXEMPTION', name: 'rules.readyMixed', isOffered: () => build.construction === 1 },
]
