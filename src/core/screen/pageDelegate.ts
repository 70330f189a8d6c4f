import { type AppContext, type Component, h, render } from 'vue'

/**
 * Draws the pages of Ionic's stack. Its own delegate leaves the element of a closed page lying over the others, and the
 * page itself alive when another had lain over it.
 */
export const pageDelegate = (appContext: AppContext) => ({
  async attachViewToDom(stack: HTMLElement, page: Component, options: object, classes: string[]) {
    const element = document.createElement('div')
    element.classList.add(...classes)
    stack.append(element)
    render(Object.assign(h(page, options), { appContext }), element)
    return element
  },

  async removeViewFromDom(_stack: HTMLElement, element: HTMLElement) {
    render(null, element)
    element.remove()
  },
})
