import type { Databases } from '../database.ts'
import type { Phone } from '../phone.ts'
import { browserDevice } from './device.ts'
import { browserDialogs } from './dialogs/dialogs.ts'
import { browserFiles } from './files.ts'
import { browserHttp } from './http.ts'
import { browserLifeCycle } from './lifeCycle.ts'
import { browserNetwork } from './network.ts'
import { browserScreen } from './screen.ts'
import { browserSecrets } from './secrets.ts'
import { browserWaysOut } from './waysOut.ts'

/** What every browser gives: enough for the first screen. */
export function browserPhone(databases: Databases): Phone {
  const lifeCycle = browserLifeCycle()
  return {
    lifeCycle,
    device: browserDevice(),
    network: browserNetwork(),
    http: browserHttp(),
    screen: browserScreen(),
    dialogs: browserDialogs(lifeCycle),
    files: browserFiles(),
    secrets: browserSecrets(),
    databases,
    browser: browserWaysOut(),
  }
}
