/*
 * Describes the page for yard moves and personal use, which isn't offered to a fleet. It shows the
 * moves that are on, and leaving it runs `saveSpecialMoves`, which may ask for a signature.
 */
import { isFleet } from '../../../config/facts/appFacts.ts'
import { text } from '../../../i18n/text.ts'
import { lte } from '../../../records/carrier/lte.ts'
import type { SetUpStep } from '../setUpStep.ts'
import { saveSpecialMoves } from './specialMoves.ts'

export const movesSteps: SetUpStep[] = [
  {
    page: 'qs_special_moves',
    title: 'Special Movement',
    shows() {
      const allowed = [lte.allowYard && text('Yard'), lte.allowPersonal && text('Personal')].filter(Boolean)
      return allowed.join(', ') || text('None')
    },
    isOffered: () => !isFleet(),
    leave: saveSpecialMoves,
  },
]
