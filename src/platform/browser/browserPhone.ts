import type { Phone } from '../phone.ts'
import type { Databases } from '../storage/database.ts'
import { browserDialogs } from './dialogs/dialogs.ts'
import { browserDevice } from './handset/device.ts'
import { browserLifeCycle } from './handset/lifeCycle.ts'
import { browserScreen } from './handset/screen.ts'
import { browserWaysOut } from './handset/waysOut.ts'
import { browserHttp } from './links/http.ts'
import { browserNetwork } from './links/network.ts'
import { browserFiles } from './storage/files.ts'
import { browserSecrets } from './storage/secrets.ts'

/** The facilities that every browser has: enough for the first screen. `translate` is for the words of the phone's dialogs. */
export function browserPhone(databases: Databases, translate?: (label: string) => string): Phone {
  const lifeCycle = browserLifeCycle()
  return {
    lifeCycle,
    device: browserDevice(),
    network: browserNetwork(),
    http: browserHttp(),
    screen: browserScreen(),
    dialogs: browserDialogs(lifeCycle, translate),
    files: browserFiles(),
    secrets: browserSecrets(),
    databases,
    browser: browserWaysOut(),
  }
}
