/*
 * Opens the start-of-day page for a driver whose certification check passes, and otherwise tells
 * him that the log is locked. Control runs from that check through a gate against motion and
 * repeated taps, then wakes the link to the device, and loads today's log under a waiting cover.
 * The time of the last start is the one piece of state kept between calls.
 */
import { record } from '../../core/record.ts'
import { pushPage } from '../../core/screen/pages/pageStack.ts'
import { covered } from '../../core/screen/prompts/busy.ts'
import { SECOND } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { goToElogEditPage } from '../../editor/logPage.ts'
import { setCurrentLogDate } from '../../elog/day/shownDay.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { linkNow } from '../../link_wifi_ble/keepLink.ts'
import { roadNow } from '../../link_wifi_ble/road.ts'
import { giveNextTurnToDevice } from '../../link_wifi_ble/wifiTurns.ts'
import { isTodayReady } from '../../recording/day/todayReady.ts'
import { checkForCertToday } from '../../recording/popup/certificationGates.ts'
import { confirmTruck } from '../../recording/popup/dutyGates.ts'
import { tellUnstored } from '../../recording/tellUnstored.ts'

const { after } = ownTimers()

const starts = record(() => ({ last: 0 }))

/** Opens "Start My Day", unless the driver has certified today already: then the day is over, and he is told so. */
export async function startMyDay(): Promise<void> {
  if (await checkForCertToday()) await startMyDayProcess()
  else await tellUnstored('locked', 'edit')
}

async function startMyDayProcess(): Promise<void> {
  // The time is set before anything is awaited, so a second tap within five seconds is refused
  // even while the first is still loading.
  if (mustWait() || !isDue(starts.last, 5 * SECOND)) return
  starts.last = Date.now()
  wakeDevice()
  await covered('Loading Start Day . . .', async () => {
    await isTodayReady()
    // Read after the wait, so that a midnight passed meanwhile counts.
    const today = todayMidnight()
    await setCurrentLogDate(today)
    await goToElogEditPage({ logDate: today, animation: 'none' })
    await pushPage('startmyday')
  })
  after('confirmation of the truck', SECOND, confirmTruck)
}

function wakeDevice(): void {
  if (roadNow() === 'access point') giveNextTurnToDevice()
  else void linkNow()
}
