import { MINUTE } from '../text/units.ts'
import { msToHHMM } from '../time/dateTexts.ts'

/** A duration as "1:30"; empty below a minute. */
export const elapsedText = (from: number, to: number) => (to - from < MINUTE ? '' : msToHHMM(to - from))
