import type { PageName } from '../../core/screen/pages/pageNames.ts'

/** A step of the quick set-up. Its page, a `SetUpPage`, only draws; the functions here load and store. */
export type SetUpStep = {
  page: PageName
  title: string
  /** The present choice, for the list of steps: "Français". */
  shows?: () => string
  /** Asked once, when the set-up opens. Without it the step is always offered. */
  isOffered?: () => boolean
  /** Runs before the page opens, but not when the driver comes back to it with Back. */
  enter?: () => unknown
  /**
   * Stores the page's fields, on Next and when a single step closes. False: the driver has been told why not, and a guided
   * one stays on the page. The set-up itself opens the next step.
   */
  leave?: () => boolean | undefined | Promise<boolean | undefined>
  /** Runs whenever the page closes: by Next, by Back or with the whole set-up. It may run twice. */
  closed?: () => unknown
}
