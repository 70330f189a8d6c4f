import { build, isShortHaulBuild, isShortHaulFreight } from '../../../core/build.ts'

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
  /** False in editions that set this exemption themselves at each start. */
  isOffered: () => boolean
}

const isForAnyLoad = () => !isShortHaulBuild()

export const EXEMPTIONS: Exemption[] = [
  { setting: 'PASSENGER_CARRYING', name: 'rules.passengers', isOffered: () => !isShortHaulFreight() },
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
