import type { PageName } from '../../core/screen/pages/pageNames.ts'

/** A step of the quick set-up. Its page is a `SetUpPage` that only draws; what it stores stands beside it. */
export type SetUpStep = {
  /** By which `pushPage` opens it. */
  page: PageName
  title: string
  /** What is set now, for the list of steps. */
  shows?: () => string
  /** Asked once, when the set-up opens. */
  isOffered?: () => boolean
  /** Before its page opens, whichever way the driver comes. Not when he steps back onto it. */
  enter?: () => unknown
  /**
   * Stores what the page holds, on Next and when a single step closes. False keeps the guided driver on it: he has been
   * told why. The set-up goes on by itself: no step opens the next one.
   */
  leave?: () => boolean | undefined | Promise<boolean | undefined>
  /** However the driver leaves the page: by Next, by Back or with the whole set-up. It may run twice. */
  closed?: () => unknown
}
