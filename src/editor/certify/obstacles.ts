import type { Certification } from '../../records/log/certification.ts'
import type { DayVehicle } from './dayVehicle.ts'

export type DayToCertify = {
  /** Minutes that the truck was driven without a driver, and that nobody has assigned or refused. */
  unidentifiedDriving: number
  /** The day is today, and the driver is on duty or drives. */
  isAtWork: boolean
  /** The duties cover the day without a gap. */
  isWhole: boolean
  /** The carrier's summaries don't reach back to the day. So no odometer, truck or document is required. */
  isOld: boolean
  hasDriven: boolean
  vehicle: DayVehicle
  /** Set if the carrier wants the driver to enter the day's odometers himself. */
  odometers?: { start: number; end: number }
}

export type Obstacle =
  'unidentified driving' | 'at work' | 'missing duty' | 'required information' | 'odometers'

const TOLERATED_DRIVING = 15

type Demands = Omit<Certification, 'certDayList'>

/** The first thing that the driver must settle before he can certify the day. Undefined if nothing is in the way. */
export function obstacleTo(day: DayToCertify, demands: Demands): Obstacle | undefined {
  if (day.unidentifiedDriving > TOLERATED_DRIVING) return 'unidentified driving'
  if (day.isAtWork) return 'at work'
  if (!day.isWhole) return 'missing duty'
  if (day.isOld || !day.hasDriven) return undefined
  if (Object.values(lacking(day.vehicle, demands)).includes(true)) return 'required information'
  return day.odometers && !isInOrder(day.odometers) ? 'odometers' : undefined
}

const isInOrder = ({ start, end }: { start: number; end: number }) => start > 0 && end > 0 && start <= end

/** Which of odometer, truck and document the carrier requires, and the day lacks. */
export const lacking = ({ odometer, truck, document }: DayVehicle, demands: Demands) => ({
  odometer: demands.requireEndODOnCertify && odometer <= 0,
  truck: demands.requireTractorIDOnCertify && truck <= 0,
  document: demands.requireShippingDocOnCertify && !isLongEnough(document, demands),
})

/** One character is enough if the carrier sets no shortest length. */
const isLongEnough = (document: string, { ShippingDocMinLen }: Demands) =>
  document.trim().length >= Math.max(1, ShippingDocMinLen)
