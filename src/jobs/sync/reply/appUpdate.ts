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

/** Fetches the package of a newer app version. A minute later the driver is asked, once a run. */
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

export const packageName = (version: number) => `${build.liteVer ? 'L' : 'v'}${version}.apk`

/** Whether the update can be installed. Only Android does that by itself, and a package from the store needn't be fetched. */
async function hasPackage(version: number): Promise<boolean> {
  if ((await phone.device.details()).platform !== 'Android') return false
  if (!appUpdate.updateAppFromServer) return true
  const address = `${getFamilyServer()}/app/${packageName(version)}`
  const file = await checkForAppPackage(address)
  if (file) deviceLog(`New Version Uploaded - ${address}`)
  return file !== undefined
}
