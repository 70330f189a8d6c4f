// Where the focus gets lost, a screen reader begins at the top of the app again.

/** The top page's, unless the page has put the focus elsewhere itself. */
export function focusHeading(): void {
  const page = document.querySelector('.page:last-child')
  if (!page?.contains(document.activeElement)) page?.querySelector('h1')?.focus({ preventScroll: true })
}

/** After whatever has lain over the page: back to where it was, if that is still there. */
export function returnFocus(left: Element | null): void {
  if (left instanceof HTMLElement) left.focus({ preventScroll: true })
  focusHeading()
}
