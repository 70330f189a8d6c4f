import { configText } from '../../config/settings.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { setConnection } from '../../core/screen/connection.ts'
import { signal } from '../../core/signal.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { phone } from '../../platform/phone.ts'
import { hearing } from '../../records/engine/engineHeard.ts'
import { mayTalkOn } from '../devices/fobCheck.ts'
import { isIoSixName, nameOf, serialOf } from '../devices/names.ts'
import { mayRideAlong, whoseNamed } from '../devices/nearDevices.ts'
import { isIos, isUpdateStarting, linkState } from '../linkState.ts'
import { ON_WIFI } from '../road.ts'
import { wifiControl as wifi } from './wifiControl.ts'

const { after } = ownTimers()
/** `wanted` is the network that the phone is to get onto; empty once it is to be off it. */
const joining = record(() => ({ triedAt: 0, wanted: '' }))

/** The app has got the phone onto a device's Wi-Fi. */
export const joinedDevice = signal()

/**
 * Takes the phone off the device's Wi-Fi, where it has no internet, and forgets that network. False if it wasn't on one.
 */
export async function leaveEngineNetwork(who: string): Promise<boolean> {
  joining.wanted = ''
  const name = await wifi.joinedName()
  deviceLog(`${who}: Current SSID ${name}`)
  // On an iPhone only the driver himself can change the network.
  if (!isIoSixName(name) || (await isIos())) return false
  await wifi.disconnectNetwork()
  await wifi.removeNetwork(name)
  return true
}

/** The phone may still know the device's network by an old entry. That is removed: the next join adds a new one. */
export async function turnWifiOn(): Promise<void> {
  if (await wifi.isWifiEnabled()) return
  await wifi.setWifiEnabled(true)
  await wifi.removeNetwork(nameOf(serialOf(configText('MODEM_NAME'))))
}

/** Takes the phone off the device's Wi-Fi, but not during a firmware update. */
export async function leaveDeviceWifi(who = 'disconnectIoSixWiFi'): Promise<void> {
  if (!isUpdateStarting()) await leaveEngineNetwork(who)
}

/**
 * Takes the phone off the device's Wi-Fi when it has no business there: the records come over another road, or there shall be no link over
 * Wi-Fi. Some phones join that network again by themselves.
 */
export async function sweepWifi(who?: string): Promise<void> {
  const mayStay = hearing.road ? hearing.road === 'access point' : ON_WIFI.includes(linkState.wantedRoad)
  if (!mayStay) await leaveDeviceWifi(who)
}

export async function noteJoinedNetwork(): Promise<void> {
  const name = await wifi.joinedName()
  deviceLog(`HomeController: Current SSID ${name}`)
  setConnection({ iOSixWifiConnection: isIoSixName(name) })
}

/** From Android 10 on, no app may join a network. */
export const mayJoinNetworks = async () => Number.parseInt((await phone.device.details()).version, 10) < 10

export async function joinDeviceWifi(name: string): Promise<void> {
  if (!isDue(joining.triedAt, 20 * SECOND)) return
  joining.triedAt = Date.now()
  if (mayTalkOn(await wifi.joinedName()) || isInOtherTruck(serialOf(name))) return
  joining.wanted = name
  if ((await wifi.addNetwork(name)).ok) join(name, 3)
  else joining.triedAt = 0
}

/** Asked of the device that is to be joined, not of the one that was linked last: that may have left the truck by now. */
const isInOtherTruck = (serial: string) => whoseNamed(serial) === 'other' && !mayRideAlong(serial)

/** On a neighbour's device the phone may not talk, and has no internet either: it must leave that network. */
function join(name: string, tries: number): void {
  after('join', 2 * SECOND, async () => {
    const joined = await wifi.joinedName()
    if (joining.wanted !== name) return
    if (mayTalkOn(joined)) return joinedDevice.emit()
    await wifi.disconnectNetwork()
    await wifi.connectNetwork(name)
    if (tries > 1) join(name, tries - 1)
  })
}
