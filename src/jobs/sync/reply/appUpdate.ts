import { getAppNumericVer } from '../../../config/facts/version.ts'
import { build } from '../../../core/build.ts'
import { deviceLog } from '../../../core/deviceLog.ts'
import { record } from '../../../core/record.ts'
import { MINUTE } from '../../../core/text/units.ts'
import { ownTimers } from '../../../core/time/timers.ts'
import { wholeNumber } from '../../../core/values.ts'
import { phone } from '../../../platform/phone.ts'
import { appUpdate } from '../../../records/app/appUpdate.ts'
import { checkForAppPackage } from '../../../server/files/documents.ts'
import { getFamilyServer } from '../../../server/hosts/addresses.ts'
import { updateReady } from '../wishes.ts'

const { after } = ownTimers()

const offer = record(() => ({ isMade: false }))

/** Its package is fetched, and the driver asked once a run, a minute later. */
export async function announceUpdate(sent: string): Promise<void> {
  const version = wholeNumber(sent) ?? 0
  // 6.0.1 and 6.0.1.0 are one version.
  Object.assign(appUpdate, { APP_UPDATE_VER: version, updateAppVer: version > 999 ? version : version * 10 })
  if (getAppNumericVer() >= appUpdate.updateAppVer || !(await hasPackage(version)) || offer.isMade) return
  offer.isMade = true
  after('offer of the update', MINUTE, () => {
    appUpdate.updateAppDownloaded = true
    updateReady.emit()
  })
}

/** As it lies on the server and among the phone's temporary files. */
export const packageName = (version: number) => `${build.liteVer ? 'L' : 'v'}${version}.apk`

/** Only Android installs one by itself. Where the store has it, there is nothing to fetch. */
async function hasPackage(version: number): Promise<boolean> {
  if ((await phone.device.details()).platform !== 'Android') return false
  if (!appUpdate.updateAppFromServer) return true
  const address = `${getFamilyServer()}/app/${packageName(version)}`
  const file = await checkForAppPackage(address)
  if (file) deviceLog(`New Version Uploaded - ${address}`)
  return file !== undefined
}
