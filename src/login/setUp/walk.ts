// Next and Back in the quick set-up. The present step is always read from the page on top, so no counter can be wrong.

import { oneAtATime } from '../../core/screen/oneAtATime.ts'
import { closePage, pageStack, popPage, pushPage, topPage } from '../../core/screen/pages/pageStack.ts'
import { quickSetup } from './quickSetup.ts'
import type { SetUpStep } from './setUpStep.ts'

export const START_PAGE = 'quicksetup'

/** Place of the present step in `quickSetup.steps`. -1 on the start page, and while another page lies on top. */
const stepIndex = () => quickSetup.steps.findIndex(({ page }) => page === topPage())

export const oneMove = oneAtATime({ isBusy: false })

/** Stores the step on top and opens the one after it. `finish` ends the set-up after the last one. */
export const nextQuickStartStep = oneMove(async (finish: () => Promise<void>) => {
  const at = stepIndex()
  if (!quickSetup.isGuided || (at < 0 && topPage() !== START_PAGE)) return
  const step = quickSetup.steps.at(at)
  if (at >= 0 && step) {
    // While the step was stored, another page may have opened over it.
    if ((await step.leave?.()) === false || topPage() !== step.page) return
    await step.closed?.()
  }

  const next = quickSetup.steps[at + 1]
  if (next) await open(next)
  else await finish()
})

/** Back to the step before. A step that was chosen from the list is stored, and closes to the list. */
export const prevQuickStartStep = oneMove(async () => {
  const step = quickSetup.steps[stepIndex()]
  if (!step) return
  // If the step refuses its fields, it has told the driver so, and the old values stay.
  if (!quickSetup.isGuided) await step.leave?.()
  await step.closed?.()
  await closePage(step.page)
})

export const singleQuickStartStep = oneMove(open)

export async function closeSetUpPages(): Promise<void> {
  const start = pageStack.pages.findIndex(({ name }) => name === START_PAGE)
  if (start < 0) return
  for (let open = pageStack.pages.length; open > start; open--) await popPage()
}

async function open(step: SetUpStep): Promise<void> {
  await step.enter?.()
  await pushPage(step.page)
}
