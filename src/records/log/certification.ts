// What a driver must have done before a day is certified, and which days are not. The demands come from server/, the
// days are written by elog/day/ only.
import { record } from '../../core/record.ts'

export type Certification = {
  requireShippingDocOnCertify: boolean
  requireEndODOnCertify: boolean
  requireTractorIDOnCertify: boolean
  requireViolationCheckOnCertify: boolean
  /** Characters of the shipping document's number. */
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
