/** Ms since `at`, never negative: by a clock that was set back meanwhile `at` lies ahead, and nobody waits for it. */
export const timeSince = (at: number, now = Date.now()) => Math.abs(now - at)

export const isDue = (lastAt: number, period: number, now = Date.now()) => timeSince(lastAt, now) > period
