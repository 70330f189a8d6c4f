/** In ms: 24 days. With a longer time, as a carrier's setting may bring it, a timer would run at once. */
export const LONGEST_TIMER = 2 ** 31 - 1
