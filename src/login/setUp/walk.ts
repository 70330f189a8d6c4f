// The way through the quick set-up. The driver stands where the page on top says: Back and Next can't lose count.
import { closePage, pageStack, popPage, pushPage, topPage } from '../../core/screen/pages/pageStack.ts'
import { quickSetup } from './quickSetup.ts'
import type { SetUpStep } from './setUpStep.ts'

export const START_PAGE = 'quicksetup'

/** -1 on the start page, and while anything else lies on top. */
const qsIdx = () => quickSetup.steps.findIndex(({ page }) => page === topPage())

let isMoving = false

/** A second tap, while the first one stores, does nothing. */
export async function oneAtATime(move: () => Promise<void>): Promise<void> {
  if (isMoving) return
  isMoving = true
  try {
    await move()
  } finally {
    isMoving = false
  }
}

/** Stores the step on top and opens the one after it. `finish` ends the set-up after the last one. */
export const nextQuickStartStep = (finish: () => Promise<void>) =>
  oneAtATime(async () => {
    const at = qsIdx()
    if (!quickSetup.isGuided || (at < 0 && topPage() !== START_PAGE)) return
    const step = quickSetup.steps.at(at)
    if (at >= 0 && step) {
      // Something else may have come on top while it was stored.
      if ((await step.leave?.()) === false || topPage() !== step.page) return
      await step.closed?.()
    }

    const next = quickSetup.steps[at + 1]
    if (next) await open(next)
    else await finish()
  })

/** To the step before; a step that was opened alone is stored and leads back to the list. */
export const prevQuickStartStep = () =>
  oneAtATime(async () => {
    const step = quickSetup.steps[qsIdx()]
    if (!step) return
    // What a single step refuses it has told, and keeps as it was.
    if (!quickSetup.isGuided) await step.leave?.()
    await step.closed?.()
    await closePage(step.page)
  })

export const singleQuickStartStep = (step: SetUpStep) => oneAtATime(() => open(step))

/** With whatever lies over them. */
export async function closeSetUpPages(): Promise<void> {
  const start = pageStack.pages.findIndex(({ name }) => name === START_PAGE)
  if (start < 0) return
  for (let open = pageStack.pages.length; open > start; open--) await popPage()
}

async function open(step: SetUpStep): Promise<void> {
  await step.enter?.()
  await pushPage(step.page)
}
