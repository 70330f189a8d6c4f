import { type AppContext, h, render } from 'vue'
import PageMissing from './PageMissing.vue'
import type { PageLoader } from './pageStack.ts'

/**
 * Draws the pages of Ionic's stack. Its own delegate leaves the element of a closed page lying over the others, and the
 * page itself alive when another had lain over it.
 */
export const pageDelegate = (appContext: AppContext) => ({
  async attachViewToDom(stack: HTMLElement, load: PageLoader, options: object, classes: string[]) {
    const page = await load().catch(() => ({ default: PageMissing }))
    const element = document.createElement('div')
    element.classList.add(...classes)
    // It needn't wait until another page has gone.
    if (!stack.hasChildNodes()) element.classList.remove('ion-page-invisible')
    stack.append(element)
    render(Object.assign(h(page.default, options), { appContext }), element)
    return element
  },

  async removeViewFromDom(_stack: HTMLElement, element: HTMLElement) {
    render(null, element)
    element.remove()
  },
})
