import type { Certification } from '../../records/log/certification.ts'
import type { DayVehicle } from './dayVehicle.ts'

export type DayToCertify = {
  /** What nobody has answered for, in minutes. */
  unidentifiedDriving: number
  /** Today, and the driver is still working. */
  isAtWork: boolean
  /** Its duties tell all of it. */
  isWhole: boolean
  /** The carrier asks nothing more of a day that the phone no longer keeps in full. */
  isOld: boolean
  hasDriven: boolean
  vehicle: DayVehicle
  /** Those that the driver enters himself, where the carrier wants them. */
  odometers?: { start: number; end: number }
}

export type Obstacle =
  'unidentified driving' | 'at work' | 'missing duty' | 'required information' | 'odometers'

const TOLERATED_DRIVING = 15

type Demands = Omit<Certification, 'certDayList'>

/** What keeps a log day from being certified: the first that the driver has to put right. */
export function obstacleTo(day: DayToCertify, demands: Demands): Obstacle | undefined {
  if (day.unidentifiedDriving > TOLERATED_DRIVING) return 'unidentified driving'
  if (day.isAtWork) return 'at work'
  if (!day.isWhole) return 'missing duty'
  if (day.isOld || !day.hasDriven) return undefined
  if (Object.values(lacking(day.vehicle, demands)).includes(true)) return 'required information'
  return day.odometers && !isInOrder(day.odometers) ? 'odometers' : undefined
}

const isInOrder = ({ start, end }: { start: number; end: number }) => start > 0 && end > 0 && start <= end

/** What the carrier requires of the day and nobody has entered yet. */
export const lacking = ({ odometer, truck, document }: DayVehicle, demands: Demands) => ({
  odometer: demands.requireEndODOnCertify && odometer <= 0,
  truck: demands.requireTractorIDOnCertify && truck <= 0,
  document: demands.requireShippingDocOnCertify && !isLongEnough(document, demands),
})

/** Without a shortest length, any number will do. */
const isLongEnough = (document: string, { ShippingDocMinLen }: Demands) =>
  document.trim().length >= Math.max(1, ShippingDocMinLen)
