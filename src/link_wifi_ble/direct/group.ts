// The text link to an old device in a Wi-Fi Direct group of the phone. Unlike on the device's own Wi-Fi, the phone keeps
// its internet. The device must be invited first, and for that the phone joins the device's Wi-Fi for a moment.

import { markRaw } from 'vue'
import { configText } from '../../config/settings.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers, wait } from '../../core/time/timers.ts'
import { isDue } from '../../core/time/timeSince.ts'
import type { DeviceLine } from '../../engine/deviceLine.ts'
import { beginDeviceRecords } from '../../engine/deviceText.ts'
import { deviceTalk } from '../../records/engine/deviceTalk.ts'
import { linkEnded, linkOpened } from '../../records/engine/engineHeard.ts'
import { engineLink, IOSIX } from '../../records/engine/engineLink.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { DEVICE_HOST, endRouteToDevice, routeToDevice } from '../accessPoint/routing.ts'
import { closeAccessPointLink } from '../accessPoint/socket.ts'
import { openTextSocket, type TextSocket } from '../accessPoint/textSocket.ts'
import { forgetEngineValues } from '../ble/afterLoss.ts'
import { searchDevice } from '../devices/deviceSearch.ts'
import { checkFob } from '../devices/fobCheck.ts'
import { isIoSixName, serialOf } from '../devices/names.ts'
import { noteLinked, storeModem } from '../devices/nearDevices.ts'
import { isIos, isUpdateStarting, linkState } from '../linkState.ts'
import { roadNow } from '../road.ts'
import { leaveDeviceWifi, sweepWifi, turnWifiOn } from '../wifi/deviceNetwork.ts'
import { wifiControl as wifi } from '../wifi/wifiControl.ts'
import { createGroup, group, removeGroup } from './phoneGroup.ts'

const { after, cancel } = ownTimers()

const link = record<{ socket?: TextSocket; openings: number; setUpSince: number; lastSweep: number }>(() => ({
  openings: 0,
  setUpSince: 0,
  lastSweep: 0,
}))

/** Brings the link up, or leaves it as it is while it works. */
export async function startWiFiDirect(): Promise<void> {
  if (roadNow() !== 'Wi-Fi Direct') return
  if (await isIos()) return
  void turnWifiOn()
  if (configText('MODEM_NAME') || (await joinedDevice())) await inviteAndOpen()
  else await searchDevice()
}

/** The name of the device on whose network the phone is, if it may talk to it. */
async function joinedDevice(): Promise<string | undefined> {
  const name = await wifi.joinedName()
  return isIoSixName(name) && checkFob(name) ? name : undefined
}

async function inviteAndOpen(): Promise<void> {
  if (isUpdateStarting()) return
  // Some phones never answer an attempt: after 100 s the next one may begin.
  if (!isDue(link.setUpSince, 100 * SECOND)) return
  link.setUpSince = Date.now()
  try {
    if (deviceTalk.wifiDirectIP || (await inviteDevice())) await openInGroup()
  } finally {
    link.setUpSince = 0
  }
}

/**
 * Invites the device into the phone's group, over the device's Wi-Fi. True once it is there and the phone off its Wi-Fi.
 */
async function inviteDevice(): Promise<boolean> {
  for (let tries = 5; tries > 0 && !(await joinedDevice()); tries--) {
    await searchDevice()
    await wait(3 * SECOND)
  }
  if (group.groupCreated) await removeGroup()
  if (!group.name && !(await createGroup())) return false
  const name = await joinedDevice()
  if (!name) return false
  noteLinked(serialOf(name), { make: IOSIX })
  storeModem({ name, serial: serialOf(name) })

  await closeAccessPointLink()
  await routeToDevice()
  const socket = await openTextSocket('access point', DEVICE_HOST, obdData.lastOBDLinkSN, () => undefined)
  void endRouteToDevice()
  if (!socket) return false
  noteOpening('access point')
  await socket.line.write(`SETUP,${group.name},${group.passphrase}`)
  const hasJoined = await waitForAddress(socket)
  await socket.close()
  linkEnded('access point')
  // Leave the device's Wi-Fi even if it hasn't joined the group: there is no internet there.
  return (await leaveDeviceWifi()) && hasJoined
}

async function waitForAddress({ line }: TextSocket): Promise<boolean> {
  for (let looks = 0; looks < 11 && !deviceTalk.wifiDirectIP; looks++) {
    await wait(4 * SECOND)
    if (deviceTalk.wifiDirectIP || !isIoSixName(await wifi.joinedName())) break
    await line.write('INFO')
  }
  return deviceTalk.wifiDirectIP !== ''
}

function noteOpening(road: DeviceLine['road']): void {
  beginDeviceRecords()
  linkOpened(road)
  engineLink.pluginDeviceType = IOSIX
}

async function openInGroup(): Promise<void> {
  stopWiFiDirect()
  const { openings } = link
  const socket = await openTextSocket('Wi-Fi Direct', deviceTalk.wifiDirectIP, obdData.lastOBDLinkSN, lose)
  if (!socket) {
    // The next start invites the device anew.
    deviceTalk.wifiDirectIP = ''
    return deviceLog('Wi-Fi Direct: the device is not in the group')
  }
  // Stopped while it opened.
  if (openings !== link.openings) return socket.close()
  link.socket = markRaw(socket)
  noteOpening('Wi-Fi Direct')
  after('INFO', SECOND, () => socket.line.write('INFO'))
  after('DEBUG', 3 * SECOND, () => {
    deviceTalk.iOSixDebugResponse = ''
    void socket.line.write('DEBUG')
  })
}

function lose(): void {
  stopWiFiDirect()
  forgetEngineValues()
}

export function stopWiFiDirect(): void {
  link.openings++
  cancel('INFO')
  cancel('DEBUG')
  if (!link.socket) return
  void link.socket.close()
  link.socket = undefined
  linkEnded('Wi-Fi Direct')
}

/** Called with each live record, whatever its road. */
export async function noteGroupRecord({ road }: DeviceLine): Promise<void> {
  if (road !== 'Wi-Fi Direct') return
  linkState.groupSpokeAt = Date.now()
  if (!isDue(link.lastSweep, 30 * SECOND)) return
  // The phone may have joined the device's own Wi-Fi again by itself.
  link.lastSweep = Date.now()
  await sweepWifi()
}
