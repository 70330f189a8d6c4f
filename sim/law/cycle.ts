import type { DayRule } from './judge.ts'
import { DAY, isAtHome, isRest, isWork } from './log.ts'

/** The work of so many days, the present one included, since the last restart. `limit` and `restart` are in minutes. */
export const cycleRule =
  (limit: number, { days, restart }: { days: number; restart: number }): DayRule =>
  (log, midnight) => {
    let [worked, rested] = [0, 0]
    for (let minute = Math.max(0, midnight - (days - 1) * DAY); minute < midnight + DAY; minute++) {
      rested = isRest(log[minute]) ? rested + 1 : 0
      if (rested === restart) worked = 0
      if (isWork(log[minute])) worked++
      if (minute >= midnight && isAtHome(log[minute]) && worked > limit) return minute
    }
  }
