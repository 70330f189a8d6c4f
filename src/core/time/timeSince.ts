/** Ms since `at`, never negative: by a clock that was set back meanwhile `at` lies ahead, and nobody waits for it. */
export const timeSince = (at: number, now = Date.now()) => Math.abs(now - at)

export const isDue = (lastAt: number, period: number, now = Date.now()) => timeSince(lastAt, now) > period

/** For what comes once in a period at most. After a round that was late, the loop's next one comes a moment sooner than that. */
export const isTooSoon = (lastAt: number, period: number) => timeSince(lastAt) < period - 500
