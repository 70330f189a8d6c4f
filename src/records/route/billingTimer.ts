// A timer for work that is billed at one of the carrier's rates. Written by jobs/. A running timer outlasts a restart.
import { record } from '../../core/record.ts'

export const billingTimer = record(() => ({
  /** 0 while none runs. */
  startTimer: 0,
  /** The chosen rate, by its id in `jobRates`; 0: none. It stays chosen when the timer stops. */
  jobRateID: 0,
}))
