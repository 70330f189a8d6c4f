/*
 * Holds what the page of the billing timer shows, and lets one action both start and stop the
 * timer.
 */
import { reactive } from 'vue'
import { getRateNameFromID } from '../../config/lookups/names.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { billingTimer } from '../../records/route/billingTimer.ts'
import { getAssetList } from '../../server/lists/companyLists.ts'
import { startTimer, stopTimer } from './billingTimer.ts'

const { every, cancel } = ownTimers()

export function openBillingTimer() {
  const page = reactive({ now: Date.now(), isBusy: false, refusal: '' })
  void getAssetList({ force: true })
  every('elapsed time', SECOND, () => {
    page.now = Date.now()
  })

  async function startBillingTimer(): Promise<void> {
    // A second tap while the first is being stored would otherwise act on a state about to change.
    if (page.isBusy) return
    const isRunning = billingTimer.startTimer !== 0
    // Only a start needs a rate, so a timer whose rate has gone can still be stopped.
    if (!isRunning && !getRateNameFromID(billingTimer.jobRateID)) {
      page.refusal = 'You have not selected a rate.'
      return
    }
    page.isBusy = true
    page.refusal = (await (isRunning ? stopTimer() : startTimer())) ? '' : 'work.notStored'
    page.now = Date.now()
    page.isBusy = false
  }

  return {
    page,
    startBillingTimer,
    // The clock of the page moves once a second and may lag behind a fresh start, hence the floor
    // of 0.
    elapsed: () => (billingTimer.startTimer ? Math.max(0, page.now - billingTimer.startTimer) : 0),
    end: () => cancel('elapsed time'),
  }
}
