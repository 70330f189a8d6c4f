import type { SetUpStep } from '../setUpStep.ts'

export const detailsSteps: SetUpStep[] = []
