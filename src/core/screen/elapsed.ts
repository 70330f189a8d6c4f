import { MINUTE } from '../text/units.ts'
import { msToHHMM } from '../time/dateTexts.ts'

export const elapsedText = (from: number, to: number) => (to - from < MINUTE ? '' : msToHHMM(to - from))
