// What the carrier requires before a driver may certify a day, written by server/. And the days that he has still to certify, written by
// elog/day/.
import { record } from '../../core/record.ts'

export type Certification = {
  requireShippingDocOnCertify: boolean
  requireEndODOnCertify: boolean
  requireTractorIDOnCertify: boolean
  requireViolationCheckOnCertify: boolean
  /** The least number of characters in a shipping document's number. */
  ShippingDocMinLen: number
  /** Past days with a log but without a certification, oldest first. */
  certDayList: number[]
}

export const certification = record<Certification>(() => ({
  requireShippingDocOnCertify: false,
  requireEndODOnCertify: false,
  requireTractorIDOnCertify: false,
  requireViolationCheckOnCertify: false,
  ShippingDocMinLen: 0,
  certDayList: [],
}))
