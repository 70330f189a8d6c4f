import { isFleet } from '../../../config/facts/appFacts.ts'
import type { SetUpStep } from '../setUpStep.ts'
import { saveSpecialMoves } from './specialMoves.ts'

export const movesSteps: SetUpStep[] = [
  {
    page: 'qs_special_moves',
    title: 'Special Movement',
    isOffered: () => !isFleet(),
    leave: saveSpecialMoves,
  },
]
