/*
 * Asks the driver for the location permission in a prompt, and writes a small file on the phone
 * once he has acknowledged it. Each call looks for that file first, so an answered prompt doesn't
 * come back while the file is there.
 */
import { deviceLog } from '../../core/deviceLog.ts'
import { raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { SECOND } from '../../core/text/units.ts'
import { wait } from '../../core/time/timers.ts'
import { phone } from '../../platform/phone.ts'

const FILE = 'storage/locationpermission.dat'
const NOTICE =
  "The FMCSA requires identifying locations for Records of Duty Status. In order to ensure your ELD functions correctly, please enable 'Allow all the time' permission to ensure correct duty status reporting."

/**
 * Shown at every start until the driver has acknowledged it. Not on a phone without such a permission, nor in a browser.
 */
export async function showLocationNotice(): Promise<void> {
  const hasPermission = phone.position?.accuracyMode !== undefined
  const isAndroid = (await phone.device.details()).platform === 'Android'
  if (!hasPermission || !isAndroid || (await lookForLocationPermissionFile())) return
  const { button } = await raisePrompt({ title: 'LOCATION REQUIREMENTS', msg: NOTICE, buttons: ['OK'] })
    .answer
  // Only OK, the first button, writes the file. A prompt that ends with another answer comes again
  // at the next call.
  if (button === 1) await saveLocationPermissionFile()
}

async function lookForLocationPermissionFile(): Promise<boolean> {
  // A file system that doesn't answer within two seconds counts like a missing file, so the notice
  // is shown rather than held up.
  const read = await Promise.race([phone.files.readText(FILE), wait(2 * SECOND)])
  return read?.ok === true && read.value !== ''
}

async function saveLocationPermissionFile(): Promise<void> {
  deviceLog('savelocationpermission: file system open: locationpermission.dat', 'always')
  await phone.files.write(FILE, 'Allowed')
}
