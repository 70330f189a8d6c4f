import { MINUTE } from '../text/units.ts'
import { secondsToHHMM } from '../time/dateTexts.ts'

/** A duration as "1:30"; empty below a minute. */
export const getFormatedElapsed = (from: number, to: number) =>
  to - from < MINUTE ? '' : secondsToHHMM(to - from)
