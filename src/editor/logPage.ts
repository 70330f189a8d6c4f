import { pageStack, pushPage } from '../core/screen/pages/pageStack.ts'
import { startMotionTest } from '../engine/motion/motionTest.ts'
import { needEngine } from '../link_wifi_ble/wifiTurns.ts'
import { isTodayReady } from '../recording/day/todayReady.ts'

export type LogPageOptions = {
  /** Today, if not given. */
  logDate?: number
  animation?: 'none'
  /** A pop-up that opens with the page, as "#change-current-duty". */
  openPopOver?: string
  /** The driver has come to certify the shown day. */
  certify?: boolean
  /** Runs when the driver has left the page. */
  refreshELog?: () => void
}

const isHomeAlone = () => pageStack.pages.length === 1

/** Opens the log page over the home page. If any other page is open, it does nothing. */
export async function goToElogEditPage(options: LogPageOptions = {}): Promise<void> {
  if (!isHomeAlone()) return
  await isTodayReady()
  // Meanwhile the driver may have opened another page.
  if (!isHomeAlone()) return
  await pushPage('elogedit', options)
  startMotionTest()
  needEngine()
}
