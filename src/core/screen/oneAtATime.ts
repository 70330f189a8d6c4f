/** For what a page's buttons do: ignores further taps until the work of the last one is done. */
export const oneAtATime =
  (page: { isBusy: boolean }) =>
  <Given extends unknown[]>(work: (...given: Given) => Promise<unknown>) =>
  async (...given: Given): Promise<void> => {
    if (page.isBusy) return
    page.isBusy = true
    try {
      await work(...given)
    } finally {
      page.isBusy = false
    }
  }
