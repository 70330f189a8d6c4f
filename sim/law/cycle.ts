import type { DayRule } from './judge.ts'
import { DAY, isAtHome, isRest, isWork } from './log.ts'

/** Work of so many days with the running one, since the last restart. In minutes, but for the days. */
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
