/** A step of the quick set-up. Its page only draws; what it stores stands beside it. */
export type SetUpStep = {
  /** By which `pushPage` opens it. */
  page: string
  title: string
  /** Asked once, when the set-up opens. */
  isOffered?: () => boolean
  /** Before its page opens, whichever way the driver comes. */
  enter?: () => unknown
  /** Stores what the page holds. False keeps the guided driver on it: he has been told why. */
  leave?: () => boolean | Promise<boolean>
  /** However the page closes, also by the phone's back button. */
  closed?: () => unknown
}
