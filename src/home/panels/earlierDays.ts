import { watch } from 'vue'
import { getPeopleID } from '../../config/signIn.ts'
import { record } from '../../core/record.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { isLogInDoubt } from '../../elog/joinedLog.ts'
import { getViolations } from '../../hos/violations.ts'
import type { Stop } from '../../platform/stop.ts'

/** While the server's copy of the log is missing, the hours left are too high: they are those of a driver who hasn't worked for weeks. */
export const earlierDays = record(() => ({ areMissing: false }))

export const followEarlierDays = (): Stop =>
  watch(
    () => isLogInDoubt(getPeopleID()),
    async (areMissing) => {
      // The days have come. The warning stays until the hours left are computed with them.
      if (earlierDays.areMissing && !areMissing) await getViolations(todayMidnight(), { force: true })
      earlierDays.areMissing = areMissing
    },
    { immediate: true },
  )
