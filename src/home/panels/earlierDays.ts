import { watch } from 'vue'
import { configText } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { record } from '../../core/record.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { unknownFirstDay } from '../../elog/joinedLog.ts'
import { getViolations } from '../../hos/violations.ts'
import type { Stop } from '../../platform/stop.ts'
import { logLoading } from '../../records/log/logLoading.ts'

/** Until the server's copy of the log has come, the hours left are those of a driver who hasn't worked for weeks. */
export const earlierDays = record(() => ({ areMissing: false }))

export const followEarlierDays = (): Stop =>
  watch(
    [getPeopleID, () => logLoading.getElogActive, () => configText('DRIVERS_WITH_JOINED_LOG')],
    async ([driver], _, onStale) => {
      let isStale = false
      onStale(() => {
        isStale = true
      })
      const day = await unknownFirstDay(driver)
      // The warning stays until the hours are counted anew.
      if (earlierDays.areMissing && day === undefined) await getViolations(todayMidnight(), { force: true })
      if (!isStale) earlierDays.areMissing = day !== undefined
    },
    { immediate: true },
  )
