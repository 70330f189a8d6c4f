/** Ms since `at`. If the phone's clock was set back meanwhile, `at` seems to lie ahead; the difference then counts as if it were past. */
export const timeSince = (at: number, now = Date.now()) => Math.abs(now - at)

export const isDue = (lastAt: number, period: number, now = Date.now()) => timeSince(lastAt, now) > period

/** Whether less than a period has passed. Half a second is forgiven: after a late round, a loop's next one comes a moment early. */
export const isTooSoon = (lastAt: number, period: number) => timeSince(lastAt) < period - 500
