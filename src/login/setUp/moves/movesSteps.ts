import { configText } from '../../../config/settings.ts'
import type { SetUpStep } from '../setUpStep.ts'
import { saveSpecialMoves } from './specialMoves.ts'

const isFleet = () => configText('PRODUCT_TYPE') === 'F'

export const movesSteps: SetUpStep[] = [
  {
    page: 'qs_special_moves',
    title: 'Special Movement',
    isOffered: () => !isFleet(),
    leave: saveSpecialMoves,
  },
]
