// When the focus is lost, a screen reader begins at the top of the app again.

/** Focuses the heading of the top page, unless the page itself has focused something. */
export function focusHeading(): void {
  const page = document.querySelector('.page:last-child')
  if (!page?.contains(document.activeElement)) page?.querySelector('h1')?.focus({ preventScroll: true })
}

/** When the element that has the focus disappears, as a button may after its tap, the page's heading gets it. */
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

/** Call when a panel over the page has closed: `left` had the focus before, and gets it back if it is still there. */
export function returnFocus(left: Element | null): void {
  if (left instanceof HTMLElement) left.focus({ preventScroll: true })
  focusHeading()
}
