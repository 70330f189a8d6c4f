/*
 * Gives each page name of `SINGLE_OPTIONS` a loader that imports the one shared component on
 * demand and wraps it, so that it receives its own name as `page`.
 */
import { h } from 'vue'
import type { PageLoader, PageLoaders } from '../../../core/screen/pages/pageStack.ts'
import { SINGLE_OPTIONS, type SingleOptionPage } from './optionSteps.ts'

const loaderOf =
  (page: SingleOptionPage): PageLoader =>
  async () => {
    const { default: OptionPage } = await import('./SingleOptionPage.vue')
    return { default: () => h(OptionPage, { page }) }
  }

/** All of these steps share one page. */
export const singleOptionPages: PageLoaders = Object.fromEntries(
  (Object.keys(SINGLE_OPTIONS) as SingleOptionPage[]).map((page) => [page, loaderOf(page)]),
)
