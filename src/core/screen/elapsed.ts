import { MINUTE } from '../text/units.ts'
import { secondsToHHMM } from '../time/dateTexts.ts'

/** As `1:30`, like the hours that are left; empty below a minute. */
export const getFormatedElapsed = (from: number, to: number) =>
  to - from < MINUTE ? '' : secondsToHHMM(to - from)
