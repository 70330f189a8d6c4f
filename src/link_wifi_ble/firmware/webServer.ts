// Firmware updates through the device's own web server. The phone must be on the device's Wi-Fi.

import { configText } from '../../config/settings.ts'
import { SECOND } from '../../core/text/units.ts'
import { wait } from '../../core/time/timers.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { asVersion } from '../../engine/iosix/programVersion.ts'
import { deviceFamily } from '../../engine/iosix/targetFirmware.ts'
import { phone } from '../../platform/phone.ts'
import { addToLog } from '../../records/engine/engineLink.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { DEVICE_HOST, endRouteToDevice, routeToDevice } from '../accessPoint/routing.ts'
import { closeAccessPointLink } from '../accessPoint/socket.ts'
import { checkFob } from '../devices/fobCheck.ts'
import { isIoSixName, isSameDevice, serialOf } from '../devices/names.ts'
import { storeModem, whoseNamed } from '../devices/nearDevices.ts'
import { closeLinks } from '../keepLink.ts'
import { wifiControl as wifi } from '../wifi/wifiControl.ts'
import { giveWifiToDevice } from '../wifiTurns.ts'
import { type Image, readImage, type Slot } from './image.ts'
import { type Outcome, runUpdate, type Update, until } from './session.ts'
import { readRootPage, uploadRequest, verdictOf } from './webPages.ts'

const PORT = 80

/** Uploads new firmware, unless an update runs already. `joins`: ms that the phone needs to join the device's Wi-Fi. */
export const updateOverWifi = ({ joins = 0 } = {}) =>
  runUpdate(async (update) => {
    // The link was closed for this, and some phones never open it again by themselves.
    update.atEnd(giveWifiToDevice)
    const serial = obdData.lastOBDLinkSN || configText('MODEM_SN')
    await wait(joins)
    return upload(update, serial)
  })

/** Updates only the device whose version is known, which has this serial: the phone may have joined a neighbour's Wi-Fi. */
async function upload(update: Update, serial: string): Promise<Outcome> {
  if (!update.version) return 'not for this device'
  const name = await wifi.joinedName()
  if (!isIoSixName(name) || !isSameDevice(name, serial)) return 'not on its Wi-Fi'
  if (!checkFob(name) || whoseNamed(name) !== 'his') return 'other truck'
  if (!update.isWanted()) return 'stopped'
  firmware.webUploadBegunAt = Date.now()
  storeModem({ serial: serialOf(name) })
  obdData.lastOBDLinkSN = serialOf(name)
  closeLinks()
  await closeAccessPointLink()

  await routeToDevice()
  update.atEnd(endRouteToDevice)
  const slot = await askForSlot()
  if (!slot) return 'no answer'
  const image = await readImage(update.version, slot)
  if (!image) return 'no image'
  await wait(5 * SECOND)
  return uploadImage(update, image)
}

/** Which half of its memory the device wants to have written. Undefined when it doesn't answer. */
async function askForSlot(): Promise<Slot | undefined> {
  if (deviceFamily() !== 'V1') return 1
  await wait(5 * SECOND)
  const page = await phone.http.get(`http://${DEVICE_HOST}/`, 30 * SECOND)
  if (!page.ok) {
    addToLog(`SOCKET: http err getIoSixUploadFileType ${page.status}`)
    return undefined
  }
  const { slot, version } = readRootPage(page.value)
  if (version) firmware.ioSixFwVersion = asVersion(version)
  return slot
}

async function uploadImage(update: Update, image: Image): Promise<Outcome> {
  const device = { answer: '', isGone: false }
  const socket = phone.sockets?.create({
    data(bytes) {
      device.answer += String.fromCharCode(...bytes)
    },
    failed: (message) => addToLog(`SOCKET: Connection Error:${message}`),
    closed() {
      device.isGone = true
    },
  })
  if (!socket) return 'not for this device'
  update.atEnd(() => socket.close())
  if (!(await socket.open(DEVICE_HOST, PORT)).ok) return 'broken off'

  const pieces = uploadRequest(image, configText('FIRMWARE_FORM_KEY'), firmware.chunkSize)
  let sent = 0
  for (const piece of pieces) {
    if (!update.isWanted() || !(await socket.write(piece)).ok) break
    update.progresses(++sent / pieces.length)
    await wait(firmware.downloadPauseTime)
  }
  const isWhole = sent === pieces.length
  // A device that refuses the image may say so before it has all of it.
  const seconds = isWhole ? 100 : 1
  await until(() => device.isGone || verdictOf(device.answer) !== undefined, seconds)
  const verdict = verdictOf(device.answer)
  if (verdict === 'done') {
    firmware.ioSixFwVersion = asVersion(update.version)
    await saveEldEdits(`Plugin Firmware updated to version ${update.version}`, { type: AUDIT_NOTE })
  }
  return verdict ?? (isWhole ? 'no answer' : 'broken off')
}
