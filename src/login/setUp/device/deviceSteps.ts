import type { SetUpStep } from '../setUpStep.ts'

export const deviceSteps: SetUpStep[] = []
