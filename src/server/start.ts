/*
 * Keeps the choice of server, the company's lists and the settings up to date. Two loops repeat
 * the work, and a burst of requests begins when a driver is there. Timers spread part of that
 * burst over 20 seconds, so that not everything is asked for at once.
 */
import { isConfigTrue } from '../config/settings.ts'
import type { Folder } from '../core/folder.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { ownTimers } from '../core/time/timers.ts'
import { loadLanguages } from './files/languageFile.ts'
import { chooseServers } from './hosts/serverChoice.ts'
import { getActiveJobs, getAssetList } from './lists/companyLists.ts'
import { loadMobileSettings } from './mobileSettings.ts'

const { after } = ownTimers()

export default {
  loops: [
    // The first one waits for the driver's first tap.
    [10 * MINUTE, chooseServers, SECOND / 4],
    [30 * MINUTE, () => loadMobileSettings()],
  ],
  startWithDriver() {
    after('best server after the start', 10 * SECOND, chooseServers)
    void loadLanguages()
    void getActiveJobs({ force: true })
    // The same list is asked for again, 8 seconds after the first time.
    after('locations after the start', 8 * SECOND, () => getActiveJobs({ force: true }))
    // In courier mode the app starts without asking for settings and vehicles.
    if (isConfigTrue('COURIER_MODE')) return
    after('settings after the start', 20 * SECOND, () => loadMobileSettings({ force: true }))
    void getAssetList({ force: true })
  },
} satisfies Folder
