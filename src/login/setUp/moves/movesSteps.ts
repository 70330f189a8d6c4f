import type { SetUpStep } from '../setUpStep.ts'

export const movesSteps: SetUpStep[] = []
