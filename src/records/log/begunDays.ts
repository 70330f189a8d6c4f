import { record } from '../../core/record.ts'

/** The log day that this phone began last; 0 before the first. Written at midnight, by recording/. */
export const begunDays = record(() => ({ lastDayBegun: 0 }))
