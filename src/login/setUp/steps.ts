import { detailsSteps } from './details/detailsSteps.ts'
import { deviceSteps } from './device/deviceSteps.ts'
import { movesSteps } from './moves/movesSteps.ts'
import { rulesSteps } from './rules/rulesSteps.ts'
import type { SetUpStep } from './setUpStep.ts'

/** In the order of the guided walk. */
export const STEPS: SetUpStep[] = [...detailsSteps, ...deviceSteps, ...rulesSteps, ...movesSteps]
