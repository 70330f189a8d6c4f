// Where the focus gets lost, a screen reader begins at the top of the app again.

/** The top page's, unless the page has put the focus elsewhere itself. */
export function focusHeading(): void {
  const page = document.querySelector('.page:last-child')
  if (!page?.contains(document.activeElement)) page?.querySelector('h1')?.focus({ preventScroll: true })
}

/** A button that leaves the page with its tap takes the focus along, also where the page has only changed. */
export function followLostFocus(pages: HTMLElement): void {
  let held: EventTarget | null = null
  pages.addEventListener('focusin', ({ target }) => {
    held = target
  })
  const observer = new MutationObserver(() => {
    if (!(held instanceof Element) || held.isConnected) return
    held = null
    if (document.activeElement === document.body) focusHeading()
  })
  observer.observe(pages, { childList: true, subtree: true })
}

/** After whatever has lain over the page: back to where it was, if that is still there. */
export function returnFocus(left: Element | null): void {
  if (left instanceof HTMLElement) left.focus({ preventScroll: true })
  focusHeading()
}
