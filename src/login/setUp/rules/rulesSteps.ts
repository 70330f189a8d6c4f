import type { SetUpStep } from '../setUpStep.ts'

export const rulesSteps: SetUpStep[] = []
