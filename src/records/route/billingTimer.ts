// Time that is billed at one of the carrier's rates. Written by jobs/; the start brings a running timer back.
import { record } from '../../core/record.ts'

export const billingTimer = record(() => ({
  /** 0 while none runs. */
  startTimer: 0,
  /** An id of `jobRates`; 0 is none. It stays chosen after a stop. */
  jobRateID: 0,
}))
