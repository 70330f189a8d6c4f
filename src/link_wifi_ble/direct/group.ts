// The text link to an old device in a Wi-Fi Direct group of the phone. Unlike on the device's own Wi-Fi, the phone keeps
// its internet. The device must be invited first, and for that the phone joins the device's Wi-Fi for a moment.

import { record } from '../../core/record.ts'
import { SECOND } from '../../core/text/units.ts'
import { wait } from '../../core/time/timers.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { deviceTalk } from '../../records/engine/deviceTalk.ts'
import { linkEnded } from '../../records/engine/engineHeard.ts'
import { IOSIX } from '../../records/engine/engineLink.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { DEVICE_HOST, endRouteToDevice, routeToDevice } from '../accessPoint/routing.ts'
import { closeAccessPointLink } from '../accessPoint/socket.ts'
import { noteOpening, textLink } from '../accessPoint/textLink.ts'
import { openTextSocket, type TextSocket } from '../accessPoint/textSocket.ts'
import { searchDevice } from '../devices/deviceSearch.ts'
import { mayTalkOn } from '../devices/fobCheck.ts'
import { serialOf } from '../devices/names.ts'
import { noteLinked, storeModem } from '../devices/nearDevices.ts'
import { leaveDeviceWifi, turnWifiOn } from '../wifi/deviceNetwork.ts'
import { wifiControl as wifi } from '../wifi/wifiControl.ts'
import { createGroup, group, removeGroup } from './phoneGroup.ts'

const link = textLink('Wi-Fi Direct')
const attempt = record(() => ({ begunAt: 0 }))

/** Brings the link up. */
export async function startWiFiDirect(): Promise<void> {
  // Some phones never answer an attempt: after 100 s the next one may begin.
  if (!isDue(attempt.begunAt, 100 * SECOND)) return
  attempt.begunAt = Date.now()
  try {
    void turnWifiOn()
    if (deviceTalk.wifiDirectIP || (await inviteDevice())) await openInGroup()
  } finally {
    attempt.begunAt = 0
  }
}

/**
 * Invites the device into the phone's group, over the device's Wi-Fi. True once it is there and the phone off its Wi-Fi.
 */
async function inviteDevice(): Promise<boolean> {
  for (let tries = 5; tries > 0 && !mayTalkOn(await wifi.joinedName()); tries--) {
    await searchDevice()
    await wait(3 * SECOND)
  }
  const name = await wifi.joinedName()
  if (!mayTalkOn(name)) return false
  await removeGroup()
  if (!(await createGroup())) return false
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
  await leaveDeviceWifi()
  return hasJoined
}

async function waitForAddress({ line }: TextSocket): Promise<boolean> {
  for (let looks = 0; looks < 11 && mayTalkOn(await wifi.joinedName()); looks++) {
    await wait(4 * SECOND)
    if (deviceTalk.wifiDirectIP) return true
    await line.write('INFO')
  }
  return false
}

async function openInGroup(): Promise<void> {
  const questions = { INFO: SECOND, DEBUG: 3 * SECOND }
  // If it isn't there, the next start invites it anew.
  if (!(await link.open(deviceTalk.wifiDirectIP, obdData.lastOBDLinkSN, questions)))
    deviceTalk.wifiDirectIP = ''
}

export const stopWiFiDirect = link.close
