/*
 * Logs an administrator in to the finder, fetches the carrier's trucks and opens the page for
 * choosing one. The steps run strictly in turn under a busy notice, and a failed login ends the
 * chain before the truck list is touched. The reply fills the shared `finderLogin` record, from
 * which the pairing is then updated; the driver's own sign-in is not set here.
 */
import { build } from '../../core/build.ts'
import { LOGIN_FINDER_APP } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { pushPage } from '../../core/screen/pages/pageStack.ts'
import { covered } from '../../core/screen/prompts/busy.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { SECOND } from '../../core/text/units.ts'
import { takeFinderLogin } from '../../link_wifi_ble/pairing/pairingFile.ts'
import { finderLogin } from '../../records/carrier/finderLogin.ts'
import { referenceLists } from '../../records/carrier/referenceLists.ts'
import { textOf, wholeOf } from '../../server/fields.ts'
import { getAssetListAdmin } from '../../server/lists/companyLists.ts'
import { isUnreached, type Reply, request } from '../../server/request.ts'
import type { LoginForm } from '../login.ts'
import { restartApplication } from '../nextRun/restartApplication.ts'

type Credentials = Pick<LoginForm, 'email' | 'password'>

/** Signs in an administrator, who pairs tablets with trucks. Afterwards still no driver is signed in. */
export const adminLogin = (form: Credentials): Promise<void> =>
  covered('Logging in . . .', async () => {
    if (!(await loginToFinder(form))) return
    // Emptied before the fetch, because `findStuff` judges by the length alone: trucks left from
    // an earlier login would otherwise hide a fetch that brought none.
    referenceLists.assetList = []
    await getAssetListAdmin()
    await findStuff()
  })

async function loginToFinder({ email, password }: Credentials): Promise<boolean> {
  const fields = { DST: 0, EMAIL: email, PASSWORD: password, SELF_DEVICEDETAILS: build.truckFinderID }
  const reply = await request(LOGIN_FINDER_APP, fields, { timeoutMs: 30 * SECOND })
  if (reply.ok) {
    // The key is split off so that the log line carries only the other fields.
    const { USERKEY, ...others } = reply.value
    deviceLog(`loginToFinder: ${JSON.stringify(others)}`)
    Object.assign(finderLogin, loginOf(reply.value))
    // Takes no arguments, so `finderLogin` has to be filled before this call.
    takeFinderLogin()
    return true
  }
  const isSilent = isUnreached(reply.why)
  if (isSilent) deviceLog(`Login Failed ${reply.detail ?? ''}`)
  // A server that answered with a refusal has its own words shown, if it gave any. If it wasn't
  // reached, the detail goes only to the device log and the administrator reads the general text.
  void showMessage((!isSilent && reply.detail) || 'Login Failed.', 'LOGIN', 'Ok')
  return false
}

const loginOf = (reply: Reply): typeof finderLogin => ({
  userKey: textOf(reply.USERKEY),
  peopleID: wholeOf(reply.PEOPLEID),
  companyID: wholeOf(reply.COMPANYID),
  pingMinutes: wholeOf(reply.PINGMINUTES),
  connectLoggedOut: wholeOf(reply.CONNECTLOGGEDOUT),
})

async function findStuff(): Promise<void> {
  if (referenceLists.assetList.length > 0) return pushPage('findstuff', { exit: restartApplication })
  void showMessage(
    'There are no trucks in your list or you do not have an iternet connection.',
    'FIND FAILED',
    'Ok',
  )
}
