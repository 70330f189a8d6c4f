import { isIoSixFamily } from '../../config/facts/engineDevice.ts'
import { configText } from '../../config/settings.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { setConnection } from '../../core/screen/connection.ts'
import { signal } from '../../core/signal.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { isDue, timeSince } from '../../core/time/timeSince.ts'
import { phone } from '../../platform/phone.ts'
import { routeData } from '../../records/route/routeData.ts'
import { checkFob } from '../devices/fobCheck.ts'
import { isIoSixName, nameOf, serialOf } from '../devices/names.ts'
import { mayRideAlong, whoseNamed } from '../devices/nearDevices.ts'
import { isIos, isUpdateStarting, linkState } from '../linkState.ts'
import { roadNow } from '../road.ts'
import { wifiControl as wifi } from './wifiControl.ts'

const { after } = ownTimers()
/** `wanted` is the network that the phone is to get onto; empty once it is to be off it. */
const joining = record(() => ({ triedAt: 0, wanted: '' }))
const UNKNOWN = 'unknown ssid'

/** The app has got the phone onto a device's Wi-Fi. */
export const joinedDevice = signal()

/**
 * Takes the phone off the device's Wi-Fi, where it has no internet, and forgets that network. False if it wasn't on one.
 */
export async function leaveEngineNetwork(who: string): Promise<boolean> {
  joining.wanted = ''
  const name = await wifi.joinedName()
  deviceLog(`${who}: Current SSID ${name}`)
  if (!isIoSixName(name)) return false
  await wifi.disconnectNetwork()
  await wifi.removeNetwork(name)
  return true
}

/** The phone may still know the device's network by an old entry. That is removed: the next join adds a new one. */
export async function turnWifiOn(): Promise<void> {
  if (await wifi.isWifiEnabled()) return
  const serial = serialOf(configText('MODEM_NAME'))
  if (!(await wifi.setWifiEnabled(true)).ok || !serial) return
  if ((await wifi.joinedName()) === nameOf(serial)) await wifi.disconnectNetwork()
  await wifi.removeNetwork(nameOf(serial))
}

/** Takes the phone off the device's Wi-Fi. Returns false, and does nothing, during a firmware update. */
export async function leaveDeviceWifi(): Promise<boolean> {
  if (isUpdateStarting()) return false
  await leaveEngineNetwork('disconnectIoSixWiFi')
  return true
}

/** Some phones join the device's Wi-Fi once or twice again by themselves, so it is left up to three times. */
export function leaveEngineNetworkAtStart(tries = 3): void {
  after('leave at the start', 3 * SECOND, async () => {
    if ((await leaveEngineNetwork('tryRemoveIoSixConnect')) && tries > 1) leaveEngineNetworkAtStart(tries - 1)
  })
}

/**
 * Takes the phone off the device's Wi-Fi when it has no business there: the records come over another road, the co-driver
 * has the engine, or it is the internet's turn.
 */
export async function sweepWifi(): Promise<void> {
  const road = roadNow()
  const isInGroup = road === 'Wi-Fi Direct' && timeSince(linkState.groupSpokeAt) < 2 * SECOND
  const isInternets = road === 'access point' && !linkState.mayJoinDevice
  const isCoDrivers = isIoSixFamily() && routeData.coDriverNotDriving
  const isUnused = road === 'Bluetooth LE' || isInGroup || isInternets || isCoDrivers
  if (isUnused && !(await isIos())) await leaveDeviceWifi()
}

export async function noteJoinedNetwork(): Promise<void> {
  const name = await wifi.joinedName()
  deviceLog(`HomeController: Current SSID ${name}`)
  setConnection({ iOSixWifiConnection: isIoSixName(name) })
}

/** From Android 10 on, no app may join a network. */
export const mayJoinNetworks = async () => Number.parseInt((await phone.device.details()).version, 10) < 10

export async function joinDeviceWifi(name: string): Promise<void> {
  const joined = await wifi.joinedName()
  if (joined.includes(UNKNOWN)) await wifi.disconnectNetwork()
  if (!isDue(joining.triedAt, 20 * SECOND)) return
  joining.triedAt = Date.now()

  if (isWhereItMayTalk(joined) || isInOtherTruck(serialOf(name))) return
  joining.wanted = name
  if ((await wifi.addNetwork(name)).ok) join(name, 3)
  else joining.triedAt = 0
}

/** Asked of the device that is to be joined, not of the one that was linked last: that may have left the truck by now. */
const isInOtherTruck = (serial: string) => whoseNamed(serial) === 'other' && !mayRideAlong(serial)

/** On a neighbour's device the phone may not talk, and has no internet either: it must leave that network. */
const isWhereItMayTalk = (joined: string) => isIoSixName(joined) && checkFob(joined)

function join(name: string, tries: number): void {
  after('join', 2 * SECOND, async () => {
    const joined = await wifi.joinedName()
    if (joining.wanted !== name) return
    if (isWhereItMayTalk(joined)) return joinedDevice.emit()
    if (!joined.includes(UNKNOWN)) await wifi.disconnectNetwork()
    if (joining.wanted !== name) return
    await wifi.connectNetwork(name)
    if (tries > 1) join(name, tries - 1)
  })
}
