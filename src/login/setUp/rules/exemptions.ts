/*
 * Lists the exemptions that a driver can be offered, with the setting behind each and the editions
 * that show it. The conditions are functions, so `build` is consulted when they are called, not
 * when the module loads.
 */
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
  /**
   * May hold a `{0}`, as the air-mile exemption does, which has to be filled in before the name is
   * shown.
   */
  name: string
  /** False in editions that set this exemption themselves at each start. */
  isOffered: () => boolean
}

const isForAnyLoad = () => !isShortHaulBuild()

export const EXEMPTIONS: Exemption[] = [
  { setting: 'PASSENGER_CARRYING', name: 'Passenger Carrying', isOffered: () => !isShortHaulFreight() },
  { setting: 'SHORT_HAUL_EXCEPTION', name: '16 Hour Short-Haul Exception 395.1(o)', isOffered: () => true },
  {
    setting: 'SHORT_HAUL_100_EXCEPTION',
    name: '{0} Air Mile Short-Haul Exemption 395.1(e)(1)',
    isOffered: () => true,
  },
  {
    setting: 'SHORT_HAUL_150_AG_EXCEPTION',
    name: 'Agriculture Exemption 395.1(k)',
    // An agricultural edition hides this even if it isn't a short-haul one.
    isOffered: () => isForAnyLoad() && !build.agriculture,
  },
  {
    setting: 'OIL_WAITING_TIME_EXCEPTION',
    name: 'Waiting Time for oil and gas field operations 395.1(d)(2)',
    isOffered: () => !build.passenger,
  },
  { setting: 'CANADIAN_OIL', name: 'Canadian oil and gas field permit', isOffered: () => !build.passenger },
  {
    setting: 'SCRA_EXEMPTION',
    name: 'SCRA Exemption (oversize and overweight loads)',
    isOffered: isForAnyLoad,
  },
  {
    setting: 'READY_MIXED_EXEMPTION',
    name: 'Ready mixed concrete delivery vehicle',
    // Only the number 1 counts; another truthy value would not show it.
    isOffered: () => build.construction === 1,
  },
]
